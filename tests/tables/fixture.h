// What the tables need around them: a folder of files, a store in memory, somebody who sees the boxes.
#pragma once

#include "engine/app/platform.h"
#include "engine/files/files.h"
#include "engine/files/store.h"
#include "engine/scratch.h"
#include "tables/reading/data_reader.h"

#include <gtest/gtest.h>

class TablesTest : public testing::Test, protected engine::Platform {
protected:
    TablesTest() { files.setSearchPaths({scratch.path}); }

    void put(const std::string& name, const std::string& bytes) {
        scratch.write(name, bytes);
        files.forgetLookups();
    }

    double seconds() const override { return 0; }
    void showMessage(const std::string& text, const std::string& title) override {
        boxes.push_back(title + ": " + text);
    }

    std::vector<std::string> boxes;
    Scratch scratch;
    engine::Files files{""};
    engine::Store store{""};
};

// Fills a table as a file would: load<UIColorInfoReader>({{.id = 1, .name = "white"}}).
template<class Reader> Reader& load(const std::vector<typename Reader::Item>& records) {
    EXPECT_TRUE(Reader::getInstance().initialFrom(Kelm::writeTable(records)));
    return Reader::getInstance();
}
