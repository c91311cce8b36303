/*
 * Keeps the records in order of arrival with a list of indexes per kind, and reads the causes of
 * effects.
 */
#include "model/battle/records.h"

#include "framework/bytes/codec.h"

void Proto::read(Kelm::BufferStream& stream, EffectedData& cause) {
    Kelm::read(stream, cause.kind);
    Kelm::read(stream, cause.source);
    if (cause.kind != EffectedData::skill && cause.kind != EffectedData::status)
        return;
    Kelm::read(stream, cause.id);
    Kelm::read(stream, cause.value);
}

int Proto::CompetitionEffect::statusId() const {
    if (const auto* added = what.get_if<Status>())
        return int(added->statusId);
    const auto* ended = what.get_if<StatusEnd>();
    return ended ? int(ended->statusId) : -1;
}

void CompetitionRecords::add(Record record) {
    // The reset also empties the indexes by kind.
    if (std::holds_alternative<Begin>(record)) {
        *this = {};
        firstIndex = 1;
    }
    // Must precede the push, while counter() is still this record's own index.
    indexes[record.index()].push_back(counter());
    records.push_back(std::move(record));
}

const CompetitionRecords::Record* CompetitionRecords::find(u32 index) const {
    // Checked first, since the unsigned subtraction would wrap.
    return index >= firstIndex && index < counter() ? &records[index - firstIndex] : nullptr;
}
