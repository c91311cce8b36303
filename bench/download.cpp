// bench: launch practice
// A package of 200 MB: the download, which digests it as well, beside `curl` and `md5sum`.
// limit: download curlAndMd5sum 2
// limit: digest md5sum 1.2
#include "framework/scratch_folder.h"
#include "launch/transfer/resumable_download.h"
#include "practice/patch_server.h"

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <filesystem>

namespace {

struct Place : ScratchFolder {
    std::string file = path + "file";
    practice::PatchServer server;

    Place() {
        std::string bytes(200'000'000, '\0');
        unsigned noise = 1;
        for (char& byte : bytes)
            byte = char((noise = noise * 1'664'525 + 1'013'904'223) >> 24);
        server.put("/file", {std::move(bytes)});
    }
};

Place& place() {
    static Place place;
    return place;
}

void run(benchmark::State& state, const std::string& command) {
    for (auto _ : state)
        if (std::system(command.c_str()) != 0)
            state.SkipWithError("it failed");
}

void download(benchmark::State& state) {
    HttpTransfer http;
    DownloadContext context;
    FileIncreaseDownloader downloader(http, context, std::chrono::seconds(4));
    for (auto _ : state) {
        std::filesystem::remove(place().path + "brief");
        if (!downloader.progressDownload(place().file, place().path + "brief", place().server.url("/file"), ""))
            state.SkipWithError("it failed");
    }
}
void curlAndMd5sum(benchmark::State& state) {
    run(state, "curl -s -o " + place().file + " " + place().server.url("/file") + " && md5sum " + place().file +
                   " > /dev/null");
}

void digest(benchmark::State& state) {
    std::string text;
    for (auto _ : state)
        if (!Wrap::GenFileMD5Str(place().file, text))
            state.SkipWithError("it failed");
}
void md5sum(benchmark::State& state) { run(state, "md5sum " + place().file + " > /dev/null"); }

}

BENCHMARK(download)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(curlAndMd5sum)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(digest)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(md5sum)->Unit(benchmark::kMillisecond)->UseRealTime();
