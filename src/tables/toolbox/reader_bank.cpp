/*
 * Keeps two versions of a set of entries in two slots, and the parity of a counter decides which
 * slot is public. A reload fills the other slot with candidates, loads them so that dependencies
 * come first, raises the counter and then tells the listeners. The order and the dependencies are
 * worked out once, at the first reload, by switching the entries' loaded states and asking
 * canLoad. A reload of one entry also takes its direct and indirect dependents and carries the
 * rest over.
 */
#include "tables/toolbox/reader_bank.h"

#include "framework/log/log.h"

#include <algorithm>

using Entry = ReaderBank::Entry;

namespace {

// Puts the loaded states of entries back as they were.
class StateGuard {
public:
    explicit StateGuard(const std::vector<Entry>& entries) : entries(entries) {
        for (const Entry& entry : entries)
            loaded.push_back(entry->isLoaded());
    }
    ~StateGuard() {
        for (std::size_t i = 0; i < entries.size(); ++i)
            loaded[i] ? entries[i]->markLoaded() : entries[i]->markUnloaded();
    }

private:
    // A copy, because sortByLoadOrder reorders the bank's own vector while the guard lives; state
    // i must still belong to entry i when the states are put back.
    std::vector<Entry> entries;
    std::vector<bool> loaded;
};

// Clears the flag on every way out. It sets false rather than the earlier value, so guards on the
// same flag must not be nested; both reloads test `reloading` first.
struct FlagGuard {
    explicit FlagGuard(bool& flag) : flag(flag) { flag = true; }
    ~FlagGuard() { flag = false; }
    bool& flag;
};

}

bool ReaderBankEntry::reload() { return ReaderBank::getInstance().reload(*this); }

void ReaderBankEntry::notifyAll() {
    // The held pointer keeps the listener set alive, and the loop runs over a copy of it, so a
    // listener may register or remove others meanwhile. Those added during the loop are not told
    // this time.
    const auto present = listeners;
    for (ReaderNotify* listener : std::set(*present))
        if (present->contains(listener)) // one of them may send another away
            listener->onReaderReloaded(*this);
}

Entry ReaderBankEntry::createCandidateEntry() {
    Entry candidate = createCandidate();
    if (candidate && candidate.get() != this) {
        // The set itself is shared, not copied, so a listener registered with one version is known
        // to the others. Positions and order are handed on because the sort does not run again.
        candidate->listeners = listeners;
        candidate->loadOrder = loadOrder;
        candidate->entryIndex = entryIndex;
        candidate->dependencies = dependencies;
        candidate->dependents = dependents;
    }
    return candidate;
}

// An entry added after the sort would keep index -1 and have no dependencies noted. A null entry
// is accepted here but makes the sort fail.
bool ReaderBank::registOrignEntry(Entry entry) {
    slots[publicSlot()].push_back(std::move(entry));
    return true;
}

bool ReaderBank::sortByLoadOrder() {
    std::vector<Entry>& entries = slots[publicSlot()];
    if (std::ranges::find(entries, nullptr) != entries.end())
        return false;
    {
        const StateGuard states(entries);
        for (const Entry& entry : entries)
            entry->markUnloaded();
        std::vector<Entry> waiting = entries, result;
        // Each pass takes the entries that can load with what earlier passes marked. If B needs A
        // and C needs B, they get the orders 0, 1 and 2. All are tested before any is marked, so
        // entries of one pass don't depend on each other.
        for (int pass = 0; !waiting.empty(); ++pass) {
            const auto rest = std::stable_partition(waiting.begin(), waiting.end(),
                                                    [](const Entry& entry) { return entry->canLoad(); });
            if (rest == waiting.begin())
                return false; // they wait for each other
            std::for_each(waiting.begin(), rest, [&](const Entry& entry) {
                entry->markLoaded();
                entry->loadOrder = pass;
                result.push_back(entry);
            });
            waiting.erase(waiting.begin(), rest);
        }
        entries = std::move(result);
        for (std::size_t i = 0; i < entries.size(); ++i)
            entries[i]->entryIndex = int(i);
    }
    findDependencies();
    return true;
}

void ReaderBank::findDependencies() {
    const std::vector<Entry>& entries = slots[publicSlot()];
    const StateGuard states(entries);
    for (const Entry& entry : entries) {
        entry->markLoaded();
        entry->dependencies.clear();
        entry->dependents.clear();
    }
    // With everything marked loaded, one earlier entry at a time is unmarked: if entry i could
    // load before and now can't, it depends on j. Entries are sorted by load order, so the inner
    // loop can stop at the first one of the same pass. Positions are stored, which stay valid for
    // later versions.
    for (u32 i = 0; i < entries.size(); ++i) {
        for (u32 j = 0; j < i && entries[j]->loadOrder < entries[i]->loadOrder; ++j) {
            const bool before = entries[i]->canLoad();
            entries[j]->markUnloaded();
            const bool after = entries[i]->canLoad();
            entries[j]->markLoaded();
            if (!before || after)
                continue;
            entries[i]->dependencies.push_back(j);
            entries[j]->dependents.push_back(i);
        }
    }
}

bool ReaderBank::rebuildCandidates() {
    // The outcome is kept: after a failed sort every later reload fails too.
    if (order == notYet)
        order = sortByLoadOrder() ? sorted : impossible;
    if (order == impossible)
        return false;
    std::vector<Entry>& candidates = slots[candidateSlot()];
    candidates.clear();
    for (const Entry& entry : slots[publicSlot()]) {
        candidates.push_back(entry->createCandidateEntry());
        if (!candidates.back())
            return false;
    }
    return true;
}

bool ReaderBank::loadCandidates(const std::set<u32>& positions, const Pause& pause) {
    const FlagGuard guard(loading);
    int loaded = 0;
    // The set goes through the positions in ascending order, which is the load order, so
    // dependencies are loaded before their dependents.
    for (const u32 position : positions) {
        if (!slots[candidateSlot()][position]->load(pause))
            return false;
        if (++loaded % 20 == 0 && pause && !pause())
            return false;
    }
    return true;
}

bool ReaderBank::reload(const Pause& pause) {
    if (reloading)
        return false;
    const FlagGuard guard(reloading);
    if (!rebuildCandidates()) {
        Kelm::Log::logerror_f("ReaderBank Rebuild Candidates Failed!( still use %u )", getPublicReadVersion());
        return false;
    }
    std::set<u32> all;
    for (u32 i = 0; i < slots[candidateSlot()].size(); ++i)
        all.insert(all.end(), i);
    if (!loadCandidates(all, pause)) {
        Kelm::Log::logerror_f("ReaderBank Reload Failed!( still use %u )", getPublicReadVersion());
        return false;
    }
    // Nothing public has changed up to here, so a failure above leaves the running version in
    // place. `reloading` stays set while the listeners are told, so a reload started by one of
    // them is refused.
    flip();
    const std::vector<Entry> reloaded = getPublicEntries();
    for (const Entry& entry : reloaded)
        entry->notifyAll();
    Kelm::Log::loginfo_f("ReaderBank reload %lu items succeeded at version counter:%u\n",
                         static_cast<unsigned long>(reloaded.size()), getPublicReadVersion());
    return true;
}

bool ReaderBank::reload(ReaderBankEntry& entry, const Pause& pause) {
    if (reloading)
        return false;
    const FlagGuard guard(reloading);
    // Must come before rebuildCandidates, which clears the candidate slot and with it perhaps the
    // last owner of the entry.
    const Entry held = entry.weak_from_this().lock(); // an old version may die with the old candidates
    if (!rebuildCandidates())
        return false;
    const std::vector<Entry>& present = getPublicEntries();
    // Read after the rebuild, since the first one assigns the index. An index of -1 becomes a huge
    // number and fails the range check.
    const std::size_t index = std::size_t(entry.entryIndex);
    if (index >= present.size() || present[index].get() != &entry)
        return false; // an old version, or never registered

    // Follows the dependents to the end: if B needs A and C needs B, reloading B touches B and C.
    // An entry reached by two ways is expanded once.
    std::set<u32> touched;
    std::vector<u32> open{u32(index)};
    while (!open.empty()) {
        const u32 position = open.back();
        open.pop_back();
        if (touched.insert(position).second)
            open.insert(open.end(), present[position]->dependents.begin(), present[position]->dependents.end());
    }

    // Now the candidate slot holds the running untouched entries beside the new touched ones,
    // which is the mix that flip publishes.
    exchangeUntouched(touched, true);
    if (!loadCandidates(touched, pause)) {
        exchangeUntouched(touched, false);
        return false;
    }
    flip();
    const std::vector<Entry> reloaded = getPublicEntries();
    for (const u32 position : touched)
        reloaded[position]->notifyAll();
    return true;
}

// The other entries pass into the next version as they are.
void ReaderBank::exchangeUntouched(const std::set<u32>& touched, bool tell) {
    // Swapping the two slots is its own inverse, so the second call after a failed load puts the
    // entries back.
    for (u32 i = 0; i < slots[0].size(); ++i) {
        if (touched.contains(i))
            continue;
        if (tell)
            slots[publicSlot()][i]->onSwap(publicSlot(), candidateSlot());
        std::swap(slots[0][i], slots[1][i]);
    }
}

bool ReaderBank::sleepInLoading() {
    if (!loading)
        return false;
    // While the service runs, getPublicReadVersion gives the published number again instead of the
    // coming one. `reloading` stays set, so a reload from within is refused. A result other than 0
    // ends the load.
    loading = false;
    const bool passed = Kelm::Service::getInstance().runOnce() == 0;
    loading = true;
    return passed;
}
