// What all screens are made of.
#include "sample/tables.h"
#include "tables/presentation.h"

#include <filesystem>
#include <set>

using namespace Config;

// Scripts call a picture of package/ui/ by the name of its file, without the ending.
static std::vector<UIStyle> pictures() {
    // A directory is read in no particular order. The set sorts the names, so the same files get
    // the same ids on each run.
    std::set<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator(SAMPLE_FOLDER "/ui"))
        if (file.path().extension() == ".png")
            names.insert(file.path().stem());
    std::vector<UIStyle> styles;
    // Ids count from 1 in the order of adding, so a new file shifts the ids of those behind it.
    // They must stay below 500, where city.cpp starts its own.
    const auto add = [&](const std::string& name, const std::string& picture) {
        styles.push_back(
            {.id = {u32(styles.size()) + 1}, .name = name, .picture = picture + ".pn_", .scale = 1'000'000});
    };
    for (const std::string& name : names)
        add(name, name);
    // A second name for the picture of the logo; it comes last and so doesn't shift the others.
    add("prelaunch", "logo"); // shown while the game starts
    return styles;
}

void addLook(Tables& tables) {
    tables.add<defaultLayer>({{.order = 100, .name = "ui"}, {.order = 200, .name = "loading"}});
    tables.add<UIFont>({{.id = {1}, .name = "plain", .fontName = "Quicksand-Bold"},
                        {.id = {2}, .name = "BaseFont_1", .fontName = "Quicksand-Bold"}}); // of the launch
    tables.add<UIColor>({
        {.id = 1, .name = "white", .red = 255, .green = 255, .blue = 255, .alpha = 255},
        {.id = 2, .name = "soft", .red = 205, .green = 189, .blue = 234, .alpha = 255},
        {.id = 3, .name = "warning", .red = 255, .green = 179, .blue = 138, .alpha = 255},
        {.id = 4, .name = "dark", .red = 59, .green = 23, .blue = 48, .alpha = 255},
        {.id = 5, .name = "gold", .red = 255, .green = 215, .blue = 130, .alpha = 255},
    });
    // The type of the rows follows from the vector, so it isn't named as in the calls above.
    tables.add(pictures());
}
