/*
 * Makes the strings, growing vectors, file streams and timers that the runtime service hands out.
 * Objects built on Known_t enter themselves in a shared table when constructed and leave it when
 * destroyed, so one can be destroyed from a bare pointer. Strings and vectors take their buffers
 * from the service's realloc and give them back through its free, both with kind 0. Misuse of a
 * stream is reported through the service's breakpoint.
 */
#include "view/kit/dx3d_runtime_objects.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string>
#include <unordered_map>
#include <utility>

#include "os/path.h"
#include "view/kit/dx3d_runtime.h"

namespace {

constexpr const char* here = "CDxCRT";

std::unordered_map<void*, void (*)(void*)> living;  // with the way to destroy each: the interfaces have no common base

// The key is the address of the Interface part, the same pointer that the creating functions
// return, so a lookup by void* matches. The stored function casts back to that type before
// deleting, and the virtual destructor does the rest.
template <class Interface>
struct Known_t : Interface {
    Known_t() {
        living[static_cast<Interface*>(this)] = [](void* object) { delete static_cast<Interface*>(object); };
    }
    ~Known_t() override { living.erase(static_cast<Interface*>(this)); }
};

class CDxRuntimeString final : public Known_t<IDxString> {
public:
    ~CDxRuntimeString() override { clear(); }
    IDxString* clone() override { return dx3dRuntime().createString(bytes, size, here, __LINE__); }
    void release() override { delete this; }

    void set(const char* text, int length, const char* file, int line) override {
        // Copied before clear(), because text may point into this string's own bytes, which
        // clear() frees. assign() does the same, so a string can be assigned to itself.
        const std::string added = textOf(text, length);
        clear();
        add(added, file, line);
    }
    void assign(IDxString* other) override {
        const std::string added = textOf(*other);
        clear();
        add(added, here, __LINE__);
    }
    void append(const char* text, int length, const char* file, int line) override { add(textOf(text, length), file, line); }
    void appendString(IDxString* other) override { add(textOf(*other), here, __LINE__); }
    void appendInt(int value) override { add(std::to_string(value), here, __LINE__); }

    bool equalsBytes(int length, const char* other) override { return length == size && std::equal(bytes, bytes + size, other); }
    // Asks the other string through its interface, so it need not be of this class.
    bool equals(IDxString* other) override { return other->equalsBytes(size, bytes); }
    int length() override { return size; }
    // Copies at most the whole string, writes no terminator and returns the number of bytes
    // copied; a negative maximum copies nothing.
    int copyTo(int maximum, char* destination) override {
        return int(std::copy_n(bytes, std::clamp(maximum, 0, size), destination) - destination);
    }

private:
    // A negative length means that text ends at its terminator; otherwise exactly length bytes are
    // taken, zeros included. Null gives an empty string.
    static std::string textOf(const char* text, int length) { return !text ? "" : length < 0 ? text : std::string(text, length); }
    static std::string textOf(IDxString& string) {
        std::string text(string.length(), '\0');
        string.copyTo(string.length(), text.data());
        return text;
    }
    void clear() {
        dx3dRuntime().free(std::exchange(bytes, nullptr), 0, here, __LINE__);
        size = 0;
    }
    void add(const std::string& text, const char* file, int line) {
        void* grown = text.empty() ? nullptr : dx3dRuntime().realloc(bytes, size + text.size(), 0, file, line);
        // Empty text or a failed realloc leaves the string as it was, and the caller is not told.
        if (!grown) return;
        bytes = static_cast<char*>(grown);
        size += int(text.copy(bytes + size, text.size()));
    }

    char* bytes = nullptr;  // without a terminator
    int size = 0;
};

// The first elements lie in the handler, the others in a block of the vector's own.
class CDxRuntimeAutoVector final : public Known_t<IDxAutoVector> {
public:
    // The handler is kept by reference and used by the destructor, so it must outlive the vector.
    // Elements larger than the inline storage give an inlineRoom of 0, and then all of them go to
    // the overflow block.
    CDxRuntimeAutoVector(IDxAutoVectorCB& h, int size) : handler(h), elementSize(size), inlineRoom(int(sizeof h.inlineStorage) / size) {}
    ~CDxRuntimeAutoVector() override { clear(); }

    void clear() override {
        // count must stay unchanged during the loop, since at() returns null for an index beyond
        // it.
        for (int i = 0; i < count; ++i) handler.destruct(at(i));
        count = 0;
        freeOverflow();
    }
    int pushBack(const void* source, const char* file, int line) override {
        if (count == inlineRoom + overflowRoom) {
            // Grows by 64 elements at a time. realloc may move the block, so pointers from at()
            // into the overflow do not outlast this, and elements must bear being moved as plain
            // bytes. On failure the vector is unchanged and -1 comes back.
            void* grown = dx3dRuntime().realloc(overflow, size_t(overflowRoom + 64) * elementSize, 0, file, line);
            if (!grown) return -1;
            overflow = static_cast<unsigned char*>(grown);
            overflowRoom += 64;
        }
        // Counted before it is constructed, because at() refuses an index that is not below count.
        void* element = at(count++);
        handler.construct(element);
        return handler.assign(element, source);
    }
    int size() override { return count; }
    void* at(int index) override {
        if (index < 0 || index >= count) return nullptr;
        // With an inlineRoom of 4, index 3 is the last in the handler and index 4 the first in the
        // overflow block.
        return index < inlineRoom ? handler.inlineStorage + index * elementSize : overflow + size_t(index - inlineRoom) * elementSize;
    }
    bool erase(int index) override {  // the last element takes the place
        void* element = at(index);
        if (!element) return false;
        handler.destruct(element);
        if (index != count - 1) handler.assign(element, at(count - 1));
        // With an inlineRoom of 4, going from 5 elements to 4 empties the overflow block, so it is
        // freed.
        if (--count == inlineRoom) freeOverflow();
        return true;
    }

private:
    void freeOverflow() {
        dx3dRuntime().free(std::exchange(overflow, nullptr), 0, here, __LINE__);
        overflowRoom = 0;
    }

    IDxAutoVectorCB& handler;
    const int elementSize, inlineRoom;
    int count = 0, overflowRoom = 0;
    unsigned char* overflow = nullptr;
};

class CDxOutputStreamImp final : public Known_t<IDxOutputStream> {
public:
    ~CDxOutputStreamImp() override {
        if (file) {
            // A stream destroyed while open is closed first and then reported.
            close();
            misused(__LINE__);
        }
    }
    int open(const char* name) override {
        if (file || !name) return 0;
        file = os::Fopen(name, "wb");
        // Success is -1 and refusal 0. A null name, or a stream that is already open, is refused
        // too.
        return file ? -1 : 0;
    }
    int write(const void* bytes, int length) override {
        if (!file) return misused(__LINE__);
        // Gives 1 when the bytes are written and flushed, else 0; without an open file it is -1. A
        // negative length is ruled out before it could turn into a huge size_t.
        return length >= 0 && std::fwrite(bytes, 1, length, file) == size_t(length) && std::fflush(file) == 0;
    }
    int close() override {
        if (!file) return misused(__LINE__);
        std::fclose(std::exchange(file, nullptr));
        return 0;
    }

private:
    static int misused(int line) {
        dx3dRuntime().breakpoint(here, line);
        return -1;
    }
    std::FILE* file = nullptr;
};

class CDxHiFreqTimerImp final : public Known_t<IDxHiFreqTimer> {  // in ticks of the service's counter, which all processors share
    void reset() override { ticks = 0; }
    void start() override { dx3dRuntime().readCounter(&started); }
    void stop() override {
        int64_t now = 0;
        dx3dRuntime().readCounter(&now);
        // Periods add up: 100 to 130 and then 200 to 205 give 35. Each stop needs its own start,
        // or the time since the last start is counted again.
        ticks += std::max<int64_t>(now - started, 0);
    }
    double elapsed() override { return double(ticks); }
    void release() override { delete this; }
    int64_t ticks = 0, started = 0;
};

// One static object shared by all who ask. It is not entered in the table of living objects and
// its release() does nothing, so it is never deleted.
class CDxHiFreqTimerNillImp final : public IDxHiFreqTimer {  // measures nothing and costs nothing
    void reset() override {}
    void start() override {}
    void stop() override {}
    double elapsed() override { return 0; }
    void release() override {}
} noTimer;

}  // namespace

IDxString* dx3dCreateString() { return new CDxRuntimeString; }

IDxAutoVector* dx3dCreateVector(IDxAutoVectorCB* handler, int elementSize) {
    return handler && elementSize > 0 ? new CDxRuntimeAutoVector(*handler, elementSize) : nullptr;
}

IDxOutputStream* dx3dCreateOutputStream() { return new CDxOutputStreamImp; }

IDxHiFreqTimer* dx3dCreateTimer(bool isReal) { return isReal ? static_cast<IDxHiFreqTimer*>(new CDxHiFreqTimerImp) : &noTimer; }

void dx3dDestroyObject(void* object) {
    // The call erases the entry that found points to, so found must not be used afterwards.
    if (const auto found = living.find(object); found != living.end()) found->second(object);
}
