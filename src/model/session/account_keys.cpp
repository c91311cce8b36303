/*
 * Fetches the named texts of an account, caches the answers and tells scripts when a load has
 * ended. A load joins the query of each key that isn't cached yet; the answer fills the registry
 * and then resolves whoever waits. A write drops the cached text, fails the waiting loads and
 * marks the query under way as outdated, so that its late answer is ignored.
 */
#include "model/session/account_keys.h"

#include "framework/scoped_value.h"
#include "model/exchange.h"
#include "model/game_area.h"
#include "script/triggers/events.h"

namespace {

constexpr std::size_t keyLength = 64, valueLength = 128;
constexpr float timeOut = 15;

std::string nameOf(const std::string& key) { return key.substr(0, keyLength); }

}

void AccountKeys::clear() {
    registry.clear();
    outdated.clear();
    for (auto& [key, waiters] : std::exchange(queries, {})) // a failure runs scripts, which may ask again
        waiters.resolve(false);
}

void AccountKeys::doLoadAccountRegForKeys(std::vector<std::string> keys) {
    for (std::string& key : keys)
        key = nameOf(key);
    const Requirements wanted = loadForAccountReg(keys);
    // When the registry has all the keys, nothing is wanted and the time-out is 0.
    loadOrFail("bool Login_Set::doLoadAccountRegForKeys(const std::vector<Kelm::String<64u> >&)",
               wanted.empty() ? 0 : timeOut, wanted, [this, keys](bool ok) { onAccountRegKeyLoaded(keys, ok); });
}

Requirements AccountKeys::loadForAccountReg(const std::vector<std::string>& keys) {
    Requirements wanted;
    for (const std::string& key : keys)
        if (!registry.contains(key) && queries[key].join(wanted) &&
            !sendRequest(Proto::CL_CHECKACCOUNTSTRINGKEY_REQ, key))
            queries[key].forgetQuery();
    return wanted;
}

void AccountKeys::onAccountRegKeyLoaded(const std::vector<std::string>& keys, bool ok) {
    const Kelm::ScopedValue reported(loadedKeys, keys);
    tellScripts(EvLoadAccountRegOverMsg(ok));
}

const std::string* AccountKeys::getKeyRegisterValue(const std::string& key) const {
    const auto entry = registry.find(nameOf(key));
    return entry != registry.end() && entry->second ? &*entry->second : nullptr;
}

// Sent before the loads fail: a script that loads again at once shall get the new value.
void AccountKeys::resetAccountStringKey_Req(const std::string& key, const std::string& value) {
    const std::string name = nameOf(key);
    registry.erase(name);
    sendRequest(Proto::CL_RESETACCOUNTSTRINGKEY_REQ, name, value.substr(0, valueLength));
    // Has to come before the waiters are failed, since that removes the query. Without a query
    // there is no old answer to ignore.
    if (queries.contains(name))
        outdated.insert(name);
    clearAccountStrigRegQueryTransaction(name, false);
}

void AccountKeys::onAnswer(const std::string& key, bool ok, std::optional<std::string> value) {
    // Takes out one entry for one answer. A name can be in here twice, when it was written, loaded
    // and written again.
    if (outdated.extract(key))
        return;
    // A missing key is stored too, as an entry without a value, so later loads don't ask for it
    // again.
    if (ok)
        registry[key] = std::move(value);
    clearAccountStrigRegQueryTransaction(key, ok);
}

void AccountKeys::clearAccountStrigRegQueryTransaction(const std::string& key, bool ok) {
    // Taken out of the map before it is resolved: a script that loads the key again at once starts
    // a new query.
    if (auto query = queries.extract(key))
        query.mapped().resolve(ok);
}
