#include "tables/formations.h"

#include "card_test.h"
#include "tables/models.h"

namespace {

using FormationFunctions = CardTest;

TEST_F(FormationFunctions, TurnPositionsIntoPlacesOnTheField) {
    load<FieldDeployIndexInfoReader>({{1, 4, 3}});
    load<battleResolutionReader>({{1, 0, 0, 100, 500, 41, 30, 1}});
    expect({
        {"{FormationPosConversionCompetitionPos(2, 9, 0), FormationPosConversionCompetitionPos(2, 9, 1)}", "{7,9}"},
        {"{SelfFormationPosConversionCompetitionPos(1, 3, 0), SelfFormationPosConversionCompetitionPos(1, -3, 0), "
         "SelfFormationPosConversionCompetitionPos(1, 3, 1)}",
         "{2,0,3}"},
        {"SelfFormationPosConversionCompetitionPos(-2^31, 0, 0)", "2147483647"},
        {"{GetFormationLogicPos(1, 0), GetFormationLogicPos(1, 1), GetFormationLogicPos(2, 1)}", "{-1,3,0}"},
        {"{FormationPosConversionFactPos(2, 1, 0), FormationPosConversionFactPos(2, 1, 1)}", "{162000,470000}"},
        {"FormationPosConversionFactPos(1000000, 0, 0)", "2147483647"},
        {"conversionFactPos(2, 1, 0)", "0"},
        {"{GetCapsuleDeployPairPos(GetCapsuleDeployPair(259, 10)), "
         "GetCapsuleDeployPairCardId(GetCapsuleDeployPair(3, 10)), GetFormationActionCost()}",
         "{3,10,0}"},
    });
    load<battleResolutionReader>({{1, 0, 0, 100, 500, 41, 30, 0}});
    expect({{"conversionFactPos(2, 2, 0)", "182000"}});
}

}
