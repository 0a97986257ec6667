#pragma once

// The engine below the in-memory tables: rows of any type at stable addresses, and indexes over columns of them.
// It serves the typed tables of "tables/tabra.h", the tables by field list and Memora; others use those.

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace tables {

// Counts the insertions into a table, from 0. A number is never given twice, so walks and undo can hold on to it.
using RowNumber_t = int64_t;
inline constexpr RowNumber_t NoRow = -1;

struct Key_s {  // the value of one key column, as indexes compare it; a text belongs to the row or to the caller
    enum Kind_e { Integer, Real, Text } kind;
    union {
        int64_t integer;
        double real;
        const char* text;
    };
    size_t length;

    Key_s() = default;
    explicit Key_s(int64_t value) : kind(Integer), integer(value), length(0) {}
    explicit Key_s(double value) : kind(Real), real(value), length(0) {}
    explicit Key_s(std::string_view value) : kind(Text), text(value.data()), length(value.size()) {}
    std::string_view AsText() const { return {text, length}; }
};

template <class T>
Key_s MakeKey(const T& value) {
    if constexpr (std::is_enum_v<T> || std::is_integral_v<T>)
        return Key_s(static_cast<int64_t>(value));
    else if constexpr (std::is_floating_point_v<T>)
        return Key_s(static_cast<double>(value));
    else if constexpr (std::is_array_v<T>)  // a fixed text field may be full to its last byte
        return Key_s(std::string_view(value, strnlen(value, std::extent_v<T>)));
    else if constexpr (std::is_convertible_v<const T&, const char*>) {
        const char* text = value;
        return Key_s(text ? std::string_view(text) : std::string_view());
    } else if constexpr (std::is_convertible_v<const T&, std::string_view>)
        return Key_s(static_cast<std::string_view>(value));
    else if constexpr (requires { value.c_str(); })
        return MakeKey(value.c_str());
    else if constexpr (std::is_pointer_v<T>)
        return Key_s(reinterpret_cast<int64_t>(value));
    else {
        static_assert(std::has_unique_object_representations_v<T>, "a key is a number, a text, a pointer or plain bytes");
        return Key_s(std::string_view(reinterpret_cast<const char*>(&value), sizeof(T)));
    }
}

template <class T>
constexpr Key_s::Kind_e KeyKind() {
    if (std::is_enum_v<T> || std::is_integral_v<T> || (std::is_pointer_v<T> && !std::is_convertible_v<T, const char*>))
        return Key_s::Integer;
    return std::is_floating_point_v<T> ? Key_s::Real : Key_s::Text;
}

struct Column_s {  // a member of the row that an index compares
    size_t offset, size;
    Key_s::Kind_e kind;
    Key_s (*read)(const void* member, size_t size);
};

struct RowType_s {  // what the engine does with rows that it doesn't know
    size_t size, alignment;
    void (*take)(void* place, void* row, size_t size);  // makes a row in raw memory; the other keeps a moved-out value
    void (*exchange)(void* row, void* other, size_t size);
    void (*destroy)(void* row);
};

template <class Row>
const RowType_s& RowType() {
    static constexpr RowType_s type{sizeof(Row), alignof(Row),
                                    [](void* place, void* row, size_t) { new (place) Row(std::move(*static_cast<Row*>(row))); },
                                    [](void* row, void* other, size_t) { std::swap(*static_cast<Row*>(row), *static_cast<Row*>(other)); },
                                    [](void* row) { static_cast<Row*>(row)->~Row(); }};
    return type;
}

// From the hash of a unique key to its row, by open addressing. Neighbouring numbers lie side by side, as identifiers mostly come one after
// the other; each stretch of numbers as long as the table is mixed in its own way, and steps differ, so that no pattern of keys gets slow.
class KeyTable_c {
public:
    RowNumber_t Guess(uint64_t hash) const {  // the row that is most likely, or NoRow
        const uint64_t slot = slots.empty() ? Free : slots[Place(hash) & mask];
        return slot < Deleted ? static_cast<RowNumber_t>(slot >> tagBits) : NoRow;
    }
    template <class IsWanted>  // asked for few other rows than the wanted one
    RowNumber_t Find(uint64_t hash, IsWanted isWanted) const {
        if (slots.empty()) return NoRow;
        const uint64_t mixed = Mix(hash), tag = mixed & tagMask;
        for (size_t place = Place(hash);; place += mixed >> tagBits | 1) {
            const uint64_t slot = slots[place & mask];
            if ((slot & tagMask) == tag && slot < Deleted)
                if (const auto row = static_cast<RowNumber_t>(slot >> tagBits); isWanted(row)) return row;
            if (slot == Free) return NoRow;
        }
    }
    void Add(uint64_t hash, RowNumber_t row);  // there must be room
    void Remove(uint64_t hash, RowNumber_t row);
    template <class HashOf>
    void MakeRoom(size_t rows, HashOf hashOf) {  // for so many rows in all
        if ((std::max(rows, taken + 1)) * 3 <= slots.size() * 2) return;
        const std::vector<uint64_t> old = std::exchange(slots, std::vector(std::bit_ceil(std::max(rows, living + 1) * 3 / 2 + 8), Free));
        mask = slots.size() - 1;
        placeBits = std::countr_zero(slots.size());
        living = taken = 0;
        for (const uint64_t slot : old)
            if (slot < Deleted) Add(hashOf(static_cast<RowNumber_t>(slot >> tagBits)), static_cast<RowNumber_t>(slot >> tagBits));
    }
    size_t Size() const { return living; }

    static uint64_t Mix(uint64_t bits) {  // 0 stays 0
        bits *= 0x9E3779B97F4A7C15u;
        return bits ^ bits >> 32;
    }

private:
    static constexpr int tagBits = 24;  // beside a row number of 40 bits
    static constexpr uint64_t tagMask = (1 << tagBits) - 1, Free = ~uint64_t{0}, Deleted = Free - 1;
    size_t Place(uint64_t hash) const { return hash ^ Mix(hash >> placeBits); }

    std::vector<uint64_t> slots;  // a power of two, at most two thirds of them taken
    size_t mask = 0;
    int placeBits = 0;
    size_t living = 0, taken = 0;  // also by deleted ones
};

class Core_c;

// Rows by ascending key, equal keys in the order of insertion. A unique index finds its rows through a hash table; the sorted rows are
// made when somebody first asks for an order, and dropped when much has changed since the last question.
class CoreIndex_c {
public:
    static constexpr size_t MaxColumns = 16;
    class Keys_c {  // the key columns of one row
    public:
        operator std::span<const Key_s>() const { return {keys.data(), count}; }

    private:
        friend CoreIndex_c;
        std::array<Key_s, MaxColumns> keys;
        size_t count = 0;
    };

    CoreIndex_c(const Core_c&, bool unique, std::vector<Column_s>);

    bool IsUnique() const { return unique; }
    size_t Columns() const { return columns.size(); }
    Keys_c KeysOf(const void* row) const;
    RowNumber_t Find(std::span<const Key_s> leading) const;                                         // the first row with these leading keys
    bool IsByNumber() const { return isByNumber; }                                                  // unique, over one int
    const void* FindNumber(int32_t key) const;                                                      // that row
    std::vector<RowNumber_t> Select(std::span<const Key_s> from, std::span<const Key_s> to) const;  // both ends included

private:
    friend Core_c;
    struct Sorted_s {
        uint64_t prefix;  // orders like the first key as far as 64 bits tell; spares most looks at the rows
        RowNumber_t row;
    };

    bool Add(RowNumber_t);  // false: unique, and the key is there
    void Remove(RowNumber_t);
    void Clear();
    void Reserve(size_t rows);
    bool Fit(std::span<const Key_s> keys, Keys_c& fitted) const;  // numbers in the columns' kinds; false when no row can have them

    bool HasKeys(RowNumber_t, std::span<const Key_s>) const;
    RowNumber_t FindHashed(uint64_t hash, std::span<const Key_s>) const;

    void Sort() const;
    bool KeepSorted();
    Sorted_s MakeSorted(RowNumber_t) const;
    bool IsLess(const Sorted_s&, const Sorted_s&) const;
    int Compare(const Sorted_s&, std::span<const Key_s>, uint64_t prefix) const;
    template <class Before>
    std::pair<size_t, size_t> FindSorted(Before) const;

    const Core_c& core;
    bool unique;
    std::vector<Column_s> columns;
    bool isByNumber;
    size_t numberOffset;
    KeyTable_c hashed;  // of a unique index

    mutable bool sortedIsValid = false;
    mutable size_t changesSinceAsked = 0;
    mutable std::vector<std::vector<Sorted_s>> sorted;  // blocks, none of them empty
};

class Core_c {
public:
    explicit Core_c(const RowType_s& type);
    ~Core_c();
    Core_c(const Core_c&) = delete;
    Core_c& operator=(const Core_c&) = delete;

    size_t Size() const { return size; }
    RowNumber_t End() const { return next; }                          // the number that the next row gets
    void* Row(RowNumber_t) const;                                     // null when it is gone
    RowNumber_t FindLiving(RowNumber_t from, RowNumber_t end) const;  // the first row at or behind `from`, or `end`

    RowNumber_t Insert(void* row);        // takes the content; NoRow when a unique index holds the key already
    bool Update(RowNumber_t, void* row);  // exchanges the contents; false when a unique index holds the new key for another row
    void* Detach(RowNumber_t);            // out of the table and its indexes; the content stays until Free
    void Free(RowNumber_t);
    void Clear();
    void Reserve(size_t rows);

    CoreIndex_c* AddIndex(bool unique, std::vector<Column_s>);  // over equal rows a unique one becomes an ordinary one
    void DropIndex(CoreIndex_c*);

private:
    friend CoreIndex_c;
    friend class Walk_c;
    static constexpr int chunkBits = 6;  // one bit for each row fits a word
    struct Chunk_s {
        uint64_t living = 0;
        uint64_t made = 0;  // living, or detached and not freed yet
        std::byte* rows = nullptr;
    };

    void* Place(RowNumber_t number) const { return chunks[(number >> chunkBits) - firstChunk].rows + (number & 63) * type.size; }
    bool Enter(RowNumber_t, void* row);
    void ReleaseIfEmpty(Chunk_s&);
    void DropEmptyChunks();

    const RowType_s type;
    std::vector<Chunk_s> chunks;  // without memory once all of their rows are gone
    RowNumber_t firstChunk = 0;
    RowNumber_t next = 0;
    size_t size = 0;
    std::vector<std::unique_ptr<CoreIndex_c>> indexes;
};

inline void* Core_c::Row(RowNumber_t number) const {
    const auto chunk = static_cast<size_t>((number >> chunkBits) - firstChunk);
    if (chunk >= chunks.size() || !(chunks[chunk].living >> (number & 63) & 1)) return nullptr;
    return chunks[chunk].rows + (number & 63) * type.size;
}

inline RowNumber_t Core_c::FindLiving(RowNumber_t from, RowNumber_t end) const {
    for (from = std::max(from, firstChunk << chunkBits); from < end; from = (from | 63) + 1) {
        const uint64_t living = chunks[(from >> chunkBits) - firstChunk].living >> (from & 63);
        if (living & 1) return from;  // the usual case, told apart because it waits for nothing
        if (living) return std::min(from + std::countr_zero(living), end);
    }
    return end;
}

inline const void* CoreIndex_c::FindNumber(int32_t key) const {
    const auto hash = static_cast<uint64_t>(int64_t{key});
    const auto isWanted = [&](const void* row) {
        int32_t number;
        std::memcpy(&number, static_cast<const std::byte*>(row) + numberOffset, sizeof number);
        return number == key;
    };
    if (const RowNumber_t guess = hashed.Guess(hash); guess != NoRow)
        if (const void* row = core.Place(guess); isWanted(row)) return row;
    const RowNumber_t found = hashed.Find(hash, [&](RowNumber_t row) { return isWanted(core.Place(row)); });
    return found == NoRow ? nullptr : core.Place(found);
}

class Walk_c {  // what a cursor has still to show: a stretch of row numbers, or a list of them. Rows that are gone are left out
public:
    Walk_c(RowNumber_t from, RowNumber_t end) : next(from), end(end) {}
    explicit Walk_c(std::vector<RowNumber_t> rows) : isListed(true), end(static_cast<RowNumber_t>(rows.size())), rows(std::move(rows)) {}

    void* Next(const Core_c& core, RowNumber_t& row) {  // null and NoRow at the end
        if (isListed) {
            while (next < end)
                if (void* content = core.Row(row = rows[static_cast<size_t>(next++)])) return content;
        } else if ((row = core.FindLiving(next, end)) < end) {
            next = row + 1;
            return core.Place(row);
        }
        next = end;
        row = NoRow;
        return nullptr;
    }

private:
    bool isListed = false;
    RowNumber_t next = 0, end;
    std::vector<RowNumber_t> rows;
};

}  // namespace tables
