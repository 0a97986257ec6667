/*
 * Threads draw numbers from one shared counter until it reaches `count`. Numbers whose work ran
 * out of memory are noted and run again, one by one, on the calling thread.
 */
#include "at_once.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <new>
#include <thread>
#include <vector>

namespace frame {

void AtOnce(size_t count, const std::function<void(size_t)>& work) {
    std::atomic<size_t> next = 0;
    std::mutex noting;
    std::vector<size_t> crowded;
    // Room for every number is made now, as push_back in the handler mustn't need memory.
    crowded.reserve(count);
    const auto share = [&] {
        for (size_t i; (i = next++) < count;) {
            try {
                work(i);
            } catch (const std::bad_alloc&) {
                const std::scoped_lock lock(noting);
                crowded.push_back(i);
            }
        }
    };
    {
        // Leaving this block joins the threads, so `crowded` is complete below.
        std::vector<std::jthread> workers;
        for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency(), 1u); ++i) workers.emplace_back(share);
    }
    std::ranges::for_each(crowded, work);
}

}  // namespace frame
