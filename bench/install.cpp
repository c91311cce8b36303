// bench: launch
// The first start: installing a package, beside `unzip` of the same one. Both bring it to the disk.
// limit: install unzip 1.3
#include "engine/files/files.h"
#include "engine/files/store.h"
#include "engine/scratch.h"
#include "framework/log/log.h"
#include "host/host.h"
#include "launch/launch_managers.h"
#include "launch/launch_times.h"

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <filesystem>
#include <thread>

namespace {

struct Phone : Host {
    std::string storage;
    explicit Phone(std::string storage) : storage(std::move(storage)) {}
    std::string getAppPackageName() override { return "dev.bench"; }
    std::string getAppExternalRootPath() override { return storage; }
};

// 2,000 files of 1 to 60 KiB, half of each compressible.
struct Place : Scratch {
    std::string package;

    Place() {
        std::map<std::string, std::string> entries{
            {"assets/Resources/login.conf", "PatchVersionUrl=x\nGameBinaryVersion=1\n"}};
        // The seed is fixed, so the package holds the same bytes in each run. The product may
        // overflow: unsigned numbers wrap, and the shift by 24 takes the top byte.
        unsigned noise = 1;
        for (int file = 0; file < 2000; ++file) {
            // Sizes repeat after 60 files: file 0 gets 1 KiB, file 59 gets 60 KiB and file 60 gets
            // 1 KiB again.
            std::string bytes(1024 * std::size_t(1 + file % 60), 'x');
            for (std::size_t i = 0; i < bytes.size() / 2; ++i)
                bytes[i] = char((noise = noise * 1'664'525 + 1'013'904'223) >> 24);
            // Spreads the files over 40 folders of 50: file 85 becomes "assets/Resources/5/85".
            entries["assets/Resources/" + std::to_string(file % 40) + "/" + std::to_string(file)] = std::move(bytes);
        }
        package = zip("package.zip", entries);
    }
    // But for the package.
    void clear() const {
        std::filesystem::current_path(path); // the last start has left it below
        for (const auto& entry : std::filesystem::directory_iterator(path))
            if (entry.path() != package)
                std::filesystem::remove_all(entry.path());
    }
};

// Built at the first call and then shared, so both benchmarks unpack the same package. Each makes
// that first call outside its measured time.
const Place& place() {
    static const Place place;
    return place;
}

void install(benchmark::State& state) {
    Kelm::Log::create();
    launchTimes().installLinger = std::chrono::milliseconds(0);
    for (auto _ : state) {
        state.PauseTiming();
        place().clear();
        {
            // The inner block ends before the clock resumes, so neither making nor destroying
            // these objects is measured.
            Phone phone(place().path);
            engine::Files files(place().package);
            engine::Store store("");
            LaunchInitialManager& installer = launchManagers().installer;
            installer.initialSystemStorage("Resources");
            state.ResumeTiming();
            installer.startAsynInitial();
            // The clock stops at the first poll that finds the installer done, so the result can
            // be late by one sleep of about 100 microseconds.
            while (installer.isInitialing())
                std::this_thread::sleep_for(std::chrono::microseconds(100));
            state.PauseTiming();
            // SkipWithError doesn't leave the function, so closeLaunch() runs after a failure too,
            // while the phone, files and store still exist.
            if (installer.getLastError())
                state.SkipWithError("it failed");
            closeLaunch();
        }
        state.ResumeTiming();
    }
}

void unzip(benchmark::State& state) {
    // `sync -f` writes out the file system that holds the folder; without it, data still in the
    // system's cache would count as installed. Because of `&&`, a failure of either command gives
    // a status other than 0.
    const std::string command =
        "unzip -q " + place().package + " -d " + place().path + "unzipped && sync -f " + place().path;
    for (auto _ : state) {
        state.PauseTiming();
        place().clear();
        state.ResumeTiming();
        if (std::system(command.c_str()) != 0)
            state.SkipWithError("it failed");
    }
}

}

// Wall time, because this thread mostly sleeps while the installer works, and unzip runs in a
// process of its own: the processor time of this thread would show little of either.
BENCHMARK(install)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(unzip)->Unit(benchmark::kMillisecond)->UseRealTime();
