#include "net/des_cbc.h"

#include "framework/types.h"

// One DES, not three: the peer speaks it, and the envelope functions of libcrypto hide it in a
// module that phones don't have.
#define OPENSSL_SUPPRESS_DEPRECATED
#include <openssl/des.h>

#include <cstring>

namespace CodeTrans {

void desCbc(Des direction, const char* vectorAndKey, const char* source, std::size_t length, char* destination) {
    DES_cblock vector, key;
    std::memcpy(vector, vectorAndKey, desBlock);
    std::memcpy(key, vectorAndKey + desBlock, desBlock);
    DES_key_schedule schedule;
    DES_set_key_unchecked(&key, &schedule);
    DES_ncbc_encrypt(reinterpret_cast<const u8*>(source), reinterpret_cast<u8*>(destination), long(length), &schedule,
                     &vector, direction == Des::encrypt ? DES_ENCRYPT : DES_DECRYPT);
}

}
