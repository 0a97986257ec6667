/*
 * Implements the runtime service as one global object. An allocation goes to the current memory
 * handler first and is then reported to the inspectors, while a free is reported first and carried
 * out after; both reports happen only while the memory check is on. Inspectors keep the live
 * blocks and sums per calling place, and print them through the same service. Text is formatted in
 * one place and handed to the output callback. Strings, vectors, streams and timers are made
 * elsewhere and only passed on from here.
 */
#include "view/kit/dx3d_runtime.h"

#include <algorithm>
#include <chrono>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <map>
#include <memory>
#include <vector>

#include "view/kit/dx3d_memory.h"
#include "view/kit/dx3d_runtime_objects.h"

namespace {

using Place_t = std::pair<int, std::string>;  // line and file

// A null file becomes an empty name and a long one is cut to 255 characters. As a map key the pair
// sorts by line first, then by file.
Place_t placeOf(const char* file, int line) { return {line, std::string(std::string_view(file ? file : "").substr(0, 255))}; }

// Its maps use the standard allocator and not the service's malloc, so recording a block does not
// lead back into recording. An inspector knows blocks only from its own creation on.
class CDxRuntimeInspector final : public IDxRuntimeMemInspector {
public:
    // 1023 characters and the terminator just fill the buffer of CDxCRT::print, so the title is
    // printed whole.
    void setTitle(const char* text) override { title = std::string_view(text ? text : "").substr(0, 1023); }

    void report() override {
        IDxCRT& out = dx3dRuntime();
        const auto bytes = dx3dFormatByteCount;
        out.printf("%s", title.c_str());
        for (const auto& [address, block] : blocks)
            out.printf("in use: 0x%6.6zx, %s %1.1d %s(%d)\n", address, bytes(double(block.size)).c_str(), block.kind,
                       block.place.second.c_str(), block.place.first);
        // The division is sound because an entry is first made by Record, which counts at least
        // one block.
        for (const auto& [place, sum] : statistics)
            out.printf("current %s max %s total %s averagesize %s %s(%d).\n", bytes(sum.current).c_str(), bytes(sum.most).c_str(),
                       bytes(sum.total).c_str(), bytes(sum.total / sum.blocks).c_str(), place.second.c_str(), place.first);
    }

    // A place that takes 100 bytes, then 50, and then frees the 100 ends with current 50, most
    // 150, total 150 and blocks 2, so its average size is 75.
    void Record(uintptr_t address, size_t size, int kind, const Place_t& place) {
        blocks[address] = {size, kind, place};
        Sum_s& sum = statistics[place];
        ++sum.blocks;
        sum.total += double(size);
        sum.most = std::max(sum.most, sum.current += double(size));
    }

    void Forget(uintptr_t address, int kind, const Place_t& place) {
        const auto found = blocks.find(address);
        // Also printed for a block allocated before this inspector existed or while the check was
        // off. The message changes nothing else: the handler still gets the free.
        if (found == blocks.end()) return dx3dRuntime().printf("Invalid free for %8.8zx\n", address);
        const Block_s& block = found->second;
        // A wrong kind is reported with both places, yet the block is still taken off the books
        // below.
        if (block.kind != kind)
            dx3dRuntime().printf("**Error: runtime collide at malloc/free pair:\n  malloc at %s(%d);\n  free   at %s(%d);\n",
                                 block.place.second.c_str(), block.place.first, place.second.c_str(), place.first);
        // The sum belongs to the place of the allocation, not of the free. It must be corrected
        // before the erase, since block refers into the entry that goes away.
        statistics[block.place].current -= double(block.size);
        blocks.erase(found);
    }

private:
    struct Block_s {
        size_t size;
        int kind;
        Place_t place;
    };
    struct Sum_s {
        double current = 0, most = 0, total = 0;  // bytes
        int blocks = 0;                           // ever
    };
    std::string title;
    std::map<uintptr_t, Block_s> blocks;
    std::map<Place_t, Sum_s> statistics;
};

class CDxCRT final : public IDxCRT {
public:
    void* malloc(size_t size, int kind, const char* file, int line) override {
        return recorded(memory->crt_malloc(size, kind, file, line), size, kind, file, line);
    }
    void* realloc(void* block, size_t size, int kind, const char* file, int line) override {
        void* moved = memory->crt_remalloc(block, size, kind, file, line);
        // The old record goes before the new one is made, because realloc may return the same
        // address and forgetting afterwards would delete the fresh record. When the resize fails,
        // the old block stays valid and so does its record; recorded() ignores the null.
        if (moved) forget(block, kind, file, line);
        return recorded(moved, size, kind, file, line);
    }
    void free(void* block, int kind, const char* file, int line) override {
        forget(block, kind, file, line);
        memory->crt_free(block, kind, file, line);
    }
    void* mallocSecondary(size_t size, int kind, const char* file, int line) override {
        return recorded(memory->crt_mallocSecondary(size, kind, file, line), size, kind, file, line);
    }
    void freeSecondary(void* block, int kind, const char* file, int line) override {
        forget(block, kind, file, line);
        memory->crt_freeSecondary(block, kind, file, line);
    }

    size_t strlen(const char* text) override { return std::strlen(text); }
    char* strncpy(char* destination, const char* source, size_t count) override { return std::strncpy(destination, source, count); }
    const char* strstr(const char* text, const char* part) override { return std::strstr(text, part); }
    int snprintf(char* buffer, size_t size, const char* format, ...) override {
        va_list arguments;
        va_start(arguments, format);
        std::vsnprintf(buffer, size, format, arguments);
        va_end(arguments);
        // Callers get 0 whatever was written, not the length that vsnprintf reports.
        return 0;
    }
    void qsort(void* base, size_t count, size_t size, int (*compare)(const void*, const void*)) override {
        std::qsort(base, count, size, compare);
    }

    IDxString* createString(const char* text, int length, const char* file, int line) override {
        IDxString* string = dx3dCreateString();
        string->set(text, length, file, line);
        return string;
    }
    IDxString* createEmptyString() override { return dx3dCreateString(); }
    IDxAutoVector* createAutoVector(IDxAutoVectorCB* handler, int elementSize) override { return dx3dCreateVector(handler, elementSize); }
    IDxOutputStream* createOutputStream() override { return dx3dCreateOutputStream(); }
    IDxHiFreqTimer* createHiFreqTimer() override { return dx3dCreateTimer(hasTimers); }
    void destroyObject(void* object) override {
        // The cast serves only to compare addresses. If the object is an inspector, it is gone
        // after this step, and the next one merely looks up its address among the living objects
        // and finds nothing.
        destroyMemInspector(static_cast<IDxRuntimeMemInspector*>(object));
        dx3dDestroyObject(object);
    }

    void printf(const char* format, ...) override {
        va_list arguments;
        va_start(arguments, format);
        print(format, arguments);
        va_end(arguments);
    }
    void printfLevel(int, const char* format, ...) override {
        va_list arguments;
        va_start(arguments, format);
        print(format, arguments);
        va_end(arguments);
    }
    void breakpoint(const char* file, int line) override {
        // Execution goes on after the message; nothing halts here. A null file silences it.
        if (file) printf("**Error %s(%d): Breakpoint\n", file, line);
    }
    void setOutputCallback(void (*callback)(int, const char*)) override { output = callback; }

    void readCounter(int64_t* value) override { *value = Clock_t::now().time_since_epoch().count(); }
    double counterSeconds(int64_t start, int64_t end) override {
        return std::chrono::duration<double>(Clock_t::duration(end - start)).count();
    }

    IDxRuntimeMemInspector* createMemInspector() override { return inspectors.emplace_back(std::make_unique<CDxRuntimeInspector>()).get(); }
    void destroyMemInspector(IDxRuntimeMemInspector* inspector) override {
        std::erase_if(inspectors, [inspector](const auto& known) { return known.get() == inspector; });
    }

    bool checksMemory = false, hasTimers = false;
    // Only the address is taken during static initialisation, so it does not matter which source
    // file has its globals constructed first.
    IMemoryHandler* memory = &dx3dDefaultMemoryHandler();
    std::vector<std::unique_ptr<CDxRuntimeInspector>> inspectors;

private:
    using Clock_t = std::chrono::steady_clock;

    void* recorded(void* block, size_t size, int kind, const char* file, int line) {
        if (block && checksMemory)
            for (const auto& inspector : inspectors) inspector->Record(uintptr_t(block), size, kind, placeOf(file, line));
        return block;
    }
    void forget(void* block, int kind, const char* file, int line) {
        if (block && checksMemory)
            for (const auto& inspector : inspectors) inspector->Forget(uintptr_t(block), kind, placeOf(file, line));
    }
    void print(const char* format, va_list arguments) {
        if (!output) return;
        // Longer text is cut to 1023 characters. The callback gets the length of what is left,
        // without the terminator.
        char text[1024];
        std::vsnprintf(text, sizeof text, format, arguments);
        output(int(std::strlen(text)), text);
    }

    void (*output)(int length, const char* text) = nullptr;
};

CDxCRT runtime;

}  // namespace

IDxCRT& dx3dRuntime() { return runtime; }

IDxCRT& dx3dConfigureRuntime(bool checksMemory, bool hasTimers, IMemoryHandler* memory) {
    runtime.checksMemory = checksMemory;
    runtime.hasTimers = hasTimers;
    // A block must be freed by the handler that made it, so changing handlers while blocks are in
    // use breaks their later frees.
    if (memory) runtime.memory = memory;
    return runtime;
}

void dx3dReleaseRuntime() { runtime.inspectors.clear(); }

std::string dx3dFormatByteCount(double bytes) {
    static constexpr const char* units[] = {"b ", "Kb", "Mb", "Gb", "Tb", "Xb"};
    int unit = 0;
    // Units step by 1000, not 1024, and stop at the last one: 1536 becomes 1.536 with unit 1.
    for (; bytes >= 1000 && unit < 5; ++unit) bytes /= 1000;
    std::string number = std::to_string(int64_t(bytes * 1000 + 0.5));
    // The number is now in thousandths. Padding to four digits leaves one before the point: 0
    // becomes "0000" and then "0.000".
    number.insert(0, 4 - std::min<size_t>(number.size(), 4), '0');
    // Five characters are kept and trailing zeros dropped: 500 bytes go from "500000" through
    // "500.000" and "500.0" to "500", padded to six columns. The search for a point keeps the
    // zeros of a number that has lost its fraction to the cut.
    number = number.insert(number.size() - 3, ".").substr(0, 5);
    while (number.size() > 1 && number.back() == '0' && number.find('.') != std::string::npos) number.pop_back();
    if (number.back() == '.') number.pop_back();
    return std::string(6 - number.size(), ' ') + number + " " + units[unit];
}
