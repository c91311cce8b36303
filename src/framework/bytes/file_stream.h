// Lets a byte stream read a file of any size through a window of 64 KiB, which grows when a single read
// needs more:
//
//     Kelm::BufferStream stream;
//     Wrap::FileStream window(stream, file);
//
// At its end the file stands exactly behind what the stream has consumed.
#pragma once

#include "framework/bytes/stream.h"

#include <cstdio>
#include <vector>

namespace Wrap {

class FileStream : public Kelm::BufferStream::ExceptionMethod {
public:
    static constexpr std::size_t windowSize = 65'536;

    // Neither is owned; both must live longer.
    FileStream(Kelm::BufferStream& stream, std::FILE* file);
    ~FileStream() override;
    FileStream(const FileStream&) = delete;
    FileStream& operator=(const FileStream&) = delete;

    bool onReadOutOfBound(Kelm::BufferStream& stream, std::size_t missing) override;

private:
    Kelm::BufferStream& stream;
    std::FILE* file;
    std::vector<char> window;
};

}
