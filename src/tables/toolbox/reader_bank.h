// For data that has to reload beside its running version; the data tables don't use it, they reload in
// place. A reload lets every entry make a candidate, loads the candidates in the order of their
// dependencies, and switches over only when all are whole.
#pragma once

#include "framework/service/service.h"

#include <functional>
#include <memory>
#include <set>
#include <vector>

class ReaderBankEntry;

struct ReaderNotify {
    virtual ~ReaderNotify() = default;
    virtual void onReaderReloaded(ReaderBankEntry& entry) = 0;
};

class ReaderBankEntry : public std::enable_shared_from_this<ReaderBankEntry> {
public:
    using Pause = std::function<bool()>; // false: give up

    virtual ~ReaderBankEntry() = default;

    virtual bool canLoad() const = 0; // everything that it needs is loaded
    virtual bool isLoaded() const = 0;
    virtual bool load(const Pause& pause) = 0;
    virtual void markLoaded() = 0; // changes the state only, while the bank looks for dependencies
    virtual void markUnloaded() = 0;
    virtual std::shared_ptr<ReaderBankEntry> createCandidate() = 0; // a new one, this one, or null
    virtual void onSwap(int /*publicSlot*/, int /*candidateSlot*/) {}

    bool reload(); // and whatever depends on it

    // The listeners stay with the entry over all its versions.
    bool registNotify(ReaderNotify* listener) { return listeners->insert(listener).second; }
    bool unregistNotify(ReaderNotify* listener) { return listeners->erase(listener) > 0; }
    void notifyAll();

    int getLoadOrder() const { return loadOrder; }   // -1 until the first reload
    int getEntryIndex() const { return entryIndex; } // in the bank; -1 until the first reload
    const std::vector<u32>& getDependencies() const { return dependencies; }
    const std::vector<u32>& getDependents() const { return dependents; }

private:
    friend class ReaderBank;
    std::shared_ptr<ReaderBankEntry> createCandidateEntry();

    std::shared_ptr<std::set<ReaderNotify*>> listeners = std::make_shared<std::set<ReaderNotify*>>();
    int loadOrder = -1;
    int entryIndex = -1;
    std::vector<u32> dependencies; // positions in the bank
    std::vector<u32> dependents;
};

class ReaderBank : public Kelm::Singleton<ReaderBank> {
public:
    using Pause = ReaderBankEntry::Pause;
    using Entry = std::shared_ptr<ReaderBankEntry>;

    bool registOrignEntry(Entry entry); // before the first reload
    const std::vector<Entry>& getPublicEntries() const { return slots[publicSlot()]; }

    // False, and the old version stays, when anything fails. So does a reload within a reload. The
    // pause runs after every 20th entry; usually it is a pass of the service.
    bool reload(const Pause& pause = sleepInLoadingRoutine);
    bool reload(ReaderBankEntry& entry, const Pause& pause = sleepInLoadingRoutine); // and its dependents

    u32 getPublicReadVersion() const { return loading ? counter : counter - 1; }
    void flip() { ++counter; }

    bool sleepInLoading();
    static bool sleepInLoadingRoutine() { return getInstance().sleepInLoading(); }

private:
    int publicSlot() const { return 1 - int(counter % 2); }
    int candidateSlot() const { return int(counter % 2); }

    bool sortByLoadOrder();
    void findDependencies();
    bool rebuildCandidates();
    bool loadCandidates(const std::set<u32>& positions, const Pause& pause);
    void exchangeUntouched(const std::set<u32>& touched, bool tell);

    std::vector<Entry> slots[2];
    u32 counter = 1;
    bool loading = false;
    bool reloading = false;
    enum { notYet, sorted, impossible } order = notYet;
};
