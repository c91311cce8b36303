// Questions about any moment of a stored battle, played or not. The scripts choose them by number. A
// moment without a record and a number without a question answer false, -1 for a unit, 0 or nothing.
//
// A hit with the result 0 and the change of an attribute right behind it are a pair: each answers for the
// other.
#pragma once

#include "model/battle/field.h"

namespace ProgressSpecify {

using Progress = Config::CompetitionParseProgress;

// `wanted`: numbers or texts in blobs, one of which must fit. Only the questions from 24 on read them.
bool check(const CompetitionRecords& battle, Progress at, int question, const std::vector<Kelm::TinyBinary>& wanted);
int unit(const CompetitionRecords& battle, Progress at, int question);
i32 value(const CompetitionRecords& battle, const CompetitionFieldSituation& field, Progress at, int question);

// The moments of a type of entry from `first` up to, but without, `last`; ascending.
std::vector<Progress> listInRange(const CompetitionRecords& battle, Progress first, Progress last, int entryType);

int countActionsOfTurn(const CompetitionRecords& battle, int turn); // of the first one with that number

// 0 before the first value.
i32 getObjectProgressAttributeBefore(const CompetitionFieldSituation& field, Progress at, u8 handle, u8 type);
i32 getObjectProgressAttributeAfter(const CompetitionFieldSituation& field, Progress at, u8 handle, u8 type);

}
