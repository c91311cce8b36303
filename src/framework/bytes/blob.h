// Puts any value that the codec knows into a blob and takes it out again. Heavy like the codec:
// include it only in .cpp files.
#pragma once

#include "framework/bytes/codec.h"

namespace Kelm {

std::string signatureOfRead(const std::type_info& type); // for the error's text

// A value takes at most 16,384 bytes. When it takes more, the blob keeps its old content.
template<class T> void operator<<(TinyBinary& blob, const T& value) {
    char bytes[16'384];
    BufferStream stream(bytes, bytes + sizeof bytes);
    write(stream, value);
    blob.setData({bytes, stream.getRemainingReadSize()});
}

inline void operator<<(TinyBinary& blob, const char* text) { blob << std::string(text); } // with its NUL

// Throws unless the value takes exactly the bytes of the blob.
template<class T> void operator>>(const TinyBinary& blob, T& value) {
    BufferStream stream(blob.bytes());
    read(stream, value);
    if (stream.getRemainingReadSize() != 0)
        checkAllRead(stream, blob.getSize(), signatureOfRead(typeid(T)).c_str());
}

}
