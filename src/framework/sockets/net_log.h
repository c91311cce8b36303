// Records network messages in clear, for diagnosis. Each one appends to the binary file
// "log/FOLDER/DATE/LABEL_NUMBER_TEXT_NUMBER.bin" (little-endian, one after another):
//
//     [u32 count since the program started][u32 milliseconds since then][u32 seconds since 1970]
//     [u8 0 sent, 1 received][u32 length][the message's whole frame]
//
// and writes one line to the day's text file. The threshold of the network log decides whether
// anything is written.
#pragma once

#include "framework/service/service.h"

#include <string>
#include <string_view>

namespace Kelm {

class NetLog : public Module<NetLog> {
public:
    // The folder below "log/", and what stands around the date in the name of the text file.
    void config(std::string newFolder, std::string newPrefix, std::string newSuffix);

    // A secret message (a login) is recorded with a payload of zeros. Does nothing without the module.
    static void netlog(const std::string& label, u16 firstNumber, const std::string& text, u16 secondNumber,
                       std::string_view frame, bool received, int level, bool secret = false);
    // The same into these files below the folder; without a text file there is no line.
    static void netlogWithConfig(int level, const std::string& folder, const std::string& label, u16 firstNumber,
                                 const std::string& recordFile, std::string_view frame, bool received,
                                 const char* textFile);

private:
    std::string folder = "NetLog/_Undefined_Implement";
    std::string prefix = "net";
    std::string suffix = ".log";
    u32 recordCounter = 0;
};

}
