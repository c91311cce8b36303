// How a script gets what the client doesn't hold yet. The owner of an item keeps Waiters for it and asks the
// server; a load waits for all its items, or for its time-out, and then goes on:
//
//   Requirements wanted;
//   if (records.waiters.join(wanted))
//       sendRequest(Proto::CZ_LOADSCRAMBLERECORDS_REQ);   // its answer calls records.waiters.resolve(true)
//   load("void Engage_Set::doLoadScrambleRecordBasic()", 5, std::move(wanted), [this] { … });
//
// A load never ends inside the call that starts it: the task queue ends it.
#pragma once

#include <functional>
#include <memory>
#include <vector>

class FTransactionRequire;

// What one load waits for. Whoever lets go of them waits no more.
using Requirements = std::vector<std::shared_ptr<FTransactionRequire>>;

// The loads that wait for one item. One that has ended leaves by itself.
class Waiters {
public:
    Waiters() = default;
    Waiters(Waiters&&) = default;
    Waiters& operator=(Waiters&& other);
    ~Waiters() { resolve(true); } // the item is forgotten: nobody waits for it any longer

    // Adds one. True when the server has to be asked: a query counts as lost once the load that caused it has ended.
    bool join(Requirements& requirements);
    void forgetQuery() { asker.reset(); } // it couldn't be sent: the next load asks
    bool empty() const;
    void resolve(bool ok); // whoever joins meanwhile waits for the next answer

private:
    std::vector<std::weak_ptr<FTransactionRequire>> list;
    std::weak_ptr<FTransactionRequire> asker; // of the load whose query is on its way
};

constexpr float g_normalLoadingSpeedPerSec = 50; // items
constexpr float shortTimeOut = 5;                // seconds
// Seconds for so many items at the normal speed, and the short time-out on top. 0 for none.
float timeOutFor(std::size_t items);

// `then` runs when every item has come or failed, or after `timeOut` seconds with whatever is there; it doesn't
// when the load is dropped from the queue. `name` is for the time log.
void load(const char* name, float timeOut, Requirements requirements, std::function<void()> then = {});

// `then(false)` runs at once when an item fails, and also at the time-out or when the load is dropped.
void loadOrFail(const char* name, float timeOut, Requirements requirements, std::function<void(bool ok)> then);
