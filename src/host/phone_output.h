// Brings what the process writes to its standard output to the phone's log, line by line: the phone
// itself throws it away.
#pragma once

#include "host/java.h"

#include <thread>

class PhoneOutput {
public:
    PhoneOutput(JavaVM& vm, const JavaClass& device); // calls device.log(String)
    ~PhoneOutput();                                   // the old output again

private:
    void forward(JavaVM& vm, const JavaClass& device) const;

    int source = -1, oldOutput = -1;
    std::thread thread;
};
