// Drives the scripts once per service pass: timers, then the spaces that failed, then the console.
//
// The console is a tool for developers: it shows and changes the scripts of the running game. It listens
// to this device only, on VeskClientListenPort of login.conf, and lets nobody in unless VeskClientAccount
// and VeskClientPassword stand there too. vesk_client.cpp lists its requests.
#pragma once

#include "framework/service/service.h"
#include "framework/sockets/session_bank.h"

class VeskService : public Kelm::SessionBank, public Kelm::Module<VeskService> {
public:
    VeskService();

    void listenForConsole(u16 port);
    void setBaseScriptPath(std::string path);                           // the folder whose scripts the console edits
    const std::string& getBaseScriptPath() const { return scriptPath; } // ends in a slash unless it is empty

    int start();
    int run();
    int stop();

protected:
    std::unique_ptr<Kelm::SessionS> createSession() override;

private:
    std::string scriptPath;
    bool enabled = true;
};
