#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <new>

// Counts what the thread allocates, for the promises that name a number. Included by one file of a test program.

static thread_local int64_t Allocations = 0;

static void* CountedAllocate(size_t size, size_t alignment) {
    Allocations++;
    const size_t whole = (size + alignment - 1) / alignment * alignment;
    void* memory =
        alignment > alignof(std::max_align_t) ? std::aligned_alloc(alignment, whole) : std::malloc(size ? size : 1);
    if (!memory) throw std::bad_alloc();
    return memory;
}
void* operator new(size_t size) { return CountedAllocate(size, 1); }
void* operator new(size_t size, const std::nothrow_t&) noexcept {  // a sanitizer's own would not come here
    try {
        return operator new(size);
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}
void* operator new(size_t size, std::align_val_t alignment) {
    return CountedAllocate(size, static_cast<size_t>(alignment));
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
void operator delete(void* memory, std::align_val_t) noexcept { std::free(memory); }
void operator delete(void* memory, size_t, std::align_val_t) noexcept { std::free(memory); }
