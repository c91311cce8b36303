#include "model/economy/produce_set.h"

#include "model/exchange.h"

void Produce_Set::loadProduceLine_Req() { sendRequest(Proto::CZ_LOADPRODUCELINE_REQ); }
