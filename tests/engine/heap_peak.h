// The most memory that was held at once since its making, beyond what was held then. Textures count:
// the tests' GPU keeps them on the heap. It asks the checks of the build; without them it answers 0.
#pragma once

#include <atomic>
#include <cstddef>

extern "C" {
[[gnu::weak]] std::size_t __sanitizer_get_current_allocated_bytes();
[[gnu::weak]] int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, std::size_t),
                                                            void (*)(const volatile void*));
}

class HeapPeak {
public:
    HeapPeak() {
        [[maybe_unused]] static const bool hooked =
            __sanitizer_install_malloc_and_free_hooks &&
            __sanitizer_install_malloc_and_free_hooks(allocated, [](const volatile void*) {});
        peak = start;
    }
    double megabytes() const {
        look();
        return double(peak - start) / 1e6;
    }

private:
    static std::size_t held() {
        return __sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes() : 0;
    }
    static void look() {
        if (const std::size_t now = held(); now > peak)
            peak = now;
    }
    static void allocated(const volatile void*, std::size_t bytes) {
        if (bytes > 100'000) // asking is slow
            look();
    }

    const std::size_t start = held();
    static inline std::atomic<std::size_t> peak;
};
