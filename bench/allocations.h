// Counts what a thread allocates with `new`. One file of a program includes it.
#pragma once

#include <cstdlib>
#include <malloc.h>
#include <new>

static thread_local std::size_t allocations = 0;
static thread_local std::ptrdiff_t bytesHeld = 0;

[[gnu::noinline]] void* operator new(std::size_t size) {
    void* memory = std::malloc(size);
    if (!memory)
        throw std::bad_alloc();
    ++allocations;
    bytesHeld += std::ptrdiff_t(malloc_usable_size(memory));
    return memory;
}
[[gnu::noinline]] void operator delete(void* memory) noexcept {
    bytesHeld -= std::ptrdiff_t(malloc_usable_size(memory));
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { operator delete(memory); }
