// Packs the sample.
#include "sample/package.h"

#include <algorithm>
#include <cstdio>
#include <exception>

static const char* const usage =
    "pack-sample FILE.zip [URL]\n"
    "\n"
    "The URL leads to the patch server's \"version\"; without one it is that of the practice program.\n";

int main(int argc, char** argv) {
    if (std::find(argv + 1, argv + argc, std::string_view("--help")) != argv + argc) {
        std::fputs(usage, stdout);
        return 0;
    }
    if (argc < 2 || argc > 3 || std::any_of(argv + 1, argv + argc, [](const char* word) { return *word == '-'; })) {
        std::fputs(usage, stderr);
        return 2;
    }
    try {
        if (writeZip(argv[1], samplePackage(argc > 2 ? argv[2] : "http://127.0.0.1:8650/version")))
            return 0;
        std::fprintf(stderr, "pack-sample: can't write %s\n", argv[1]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "pack-sample: %s\n", error.what());
    }
    return 1;
}
