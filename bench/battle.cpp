// bench: model
// Stores a battle and plays it, with a question about each turn as scripts ask them. The cost must grow
// with the number of records and no faster: 8,000 may cost 5 times as much as 2,000.
// limit: storeAndPlay/8000 storeAndPlay/2000 5
#include "model/battle/playback.h"
#include "model/battle/progress.h"

#include <benchmark/benchmark.h>

using Battle = CompetitionRecords;

static void store(Battle& battle, int records) {
    const Proto::CompetitionActionDescription cast{2, Proto::SkillCast{.skillId = 10}};
    const Proto::EffectedData cause{Proto::EffectedData::skill, 0, 10};
    Battle::Situation situation;
    for (u8 handle = 0; handle < 12; ++handle)
        situation.units.push_back({.handle = handle, .attributes = {{1, 100}}});

    battle.add(Battle::Begin());
    battle.add(situation);
    for (int turn = 1; int(battle.counter()) < records; ++turn) {
        const u8 target = u8(turn % 12);
        battle.add(Battle::TimeScale{turn});
        battle.add(Battle::ActionBegin{.action = cast});
        battle.add(Battle::Affair{.action = cast});
        battle.add(
            Battle::Effects{{{target, {Proto::EffectKind::hit, Proto::HitEffect()}, cause},
                             {target, {Proto::EffectKind::decrease, Proto::AttributeEffect{1, 1, -turn}}, cause}}});
        battle.add(Battle::AffairEnd());
        battle.add(Battle::ActionEnd());
    }
    battle.add(Battle::End());
}

static void storeAndPlay(benchmark::State& state) {
    for (auto _ : state) {
        Battle battle;
        store(battle, int(state.range()));
        CompetitionStage stage;
        CompetitionPlayback playback(battle, stage);
        playback.start();
        playback.update(0.03f);
        if (playback.getCursor().protoIndex != battle.counter())
            return state.SkipWithError("it didn't play to the end");

        for (const u32 turn : battle.indexesOf<Battle::TimeScale>())
            for (const auto moment : ProgressSpecify::listInRange(battle, {turn, 0}, {turn + 6, 0}, 200))
                for (int question = 0; question < 5; ++question)
                    benchmark::DoNotOptimize(ProgressSpecify::value(battle, playback.getField(), moment, question));
    }
}
BENCHMARK(storeAndPlay)->Arg(2000)->Arg(8000)->Unit(benchmark::kMillisecond);
