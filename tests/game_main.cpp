// The start of the test programs that stand on the tables. Many tests share a process, so after each
// one the game ends as it does at the end of a process: the next finds no module, no area and no record.
#include "framework/service/clock.h"
#include "framework/service/service.h"
#include "tables/language.h"
#include "tables/reading/readers.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace {

template<class... Readers> void emptyTables(ReaderList<Readers...>) { ((Readers::getInstance() = Readers()), ...); }

struct GameEnder : testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {
        Kelm::getModuleRleaser().release();
        Kelm::getSingletonRleaser().release();
        Kelm::Clock::unfreeze();
        emptyTables(AllReaders());
        resetLanguages();
        std::filesystem::current_path(workingFolder); // the launch goes into a folder that is gone by now
    }

    const std::filesystem::path workingFolder = std::filesystem::current_path();
};

}

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new GameEnder);
    return RUN_ALL_TESTS();
}
