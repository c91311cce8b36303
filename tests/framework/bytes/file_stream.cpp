#include "framework/bytes/file_stream.h"

#include <gtest/gtest.h>
#include <memory>

namespace {

TEST(FileStream, growsForALongReadAndLeavesTheFileBehindIt) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::tmpfile(), &std::fclose);
    std::string bytes(300'000, 0), read(2 * Wrap::FileStream::windowSize, 0);
    for (std::size_t i = 0; i < bytes.size(); ++i)
        bytes[i] = static_cast<char>(i % 251);
    std::fwrite(bytes.data(), 1, bytes.size(), file.get());
    std::rewind(file.get());
    {
        Kelm::BufferStream stream;
        const Wrap::FileStream window(stream, file.get());
        stream.skipRead(100);
        stream.readData(read.data(), read.size());
    }
    EXPECT_TRUE(read == bytes.substr(100, read.size()));
    EXPECT_EQ(std::ftell(file.get()), long(100 + read.size()));
}

}
