// Named texts that the login server keeps for an account. Scripts load some keys, hear event 1022, and then
// read them here. Names count up to their 64th byte, values up to their 128th.
#pragma once

#include "model/loading.h"

#include <map>
#include <optional>
#include <set>
#include <string>

class AccountKeys {
public:
    void clear(); // the loads that wait fail

    // The event says true when the server has answered for all of them, whether it has them or not.
    void doLoadAccountRegForKeys(std::vector<std::string> keys);
    const std::vector<std::string>& getLastLoadedKeys() const { return loadedKeys; } // only during that event
    const std::string* getKeyRegisterValue(const std::string& key) const; // null: not loaded, or there is none

    // The value can be read after the next load. Loads that wait for the old one fail.
    void resetAccountStringKey_Req(const std::string& key, const std::string& value);

    // What the server answers; without a value, the account has no such key.
    void onAnswer(const std::string& key, bool ok, std::optional<std::string> value);

private:
    void clearAccountStrigRegQueryTransaction(const std::string& key, bool ok);
    Requirements loadForAccountReg(const std::vector<std::string>& keys);
    void onAccountRegKeyLoaded(const std::vector<std::string>& keys, bool ok);

    std::map<std::string, std::optional<std::string>> registry;
    std::map<std::string, Waiters> queries;
    std::multiset<std::string> outdated; // queries on their way whose key has been written since
    std::vector<std::string> loadedKeys;
};
