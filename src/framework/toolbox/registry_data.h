// Small stores: named blobs, and one cooldown for each of 256 numbers.
#pragma once

#include "framework/bytes/record.h"
#include "framework/service/clock.h"

#include <map>
#include <optional>

namespace Proto {

struct RegistryData {
    Kelm::fields::Text<25> name;
    Kelm::TinyBinary value;
};

}

class RegistryDataSet {
public:
    const Proto::RegistryData* findData(const std::string& name) const {
        const auto found = records.find(name);
        return found == records.end() ? nullptr : &found->second;
    }
    void replaceData(const Proto::RegistryData& record) { records.insert_or_assign(record.name, record); }
    bool eraseData(const std::string& name) { return records.erase(name) != 0; }

private:
    std::map<std::string, Proto::RegistryData> records;
};

class ProtoCooldownManager {
public:
    struct Record {
        u8 index;
        i64 time; // milliseconds of the clock at the last update
        i64 value;
    };

    void updateProtoCD(u8 index, i64 value) { records[index] = {index, Kelm::Clock::getMilliseconds(), value}; }
    const Record* getProtoCDData(u8 index) const { return records[index] ? &*records[index] : nullptr; }
    bool checkProtoCD(i64, i64) const { return false; }
    void clear() { records.fill(std::nullopt); }

private:
    std::array<std::optional<Record>, 256> records;
};
