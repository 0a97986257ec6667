/*
 * Stores rows in numbered chunks of memory and finds them through indexes. An index keeps row
 * numbers and reads the keys from the rows themselves, so a row must still lie in its place with
 * its old keys when an index drops it; Update and Detach keep to that order. A unique index
 * answers a full key from a hash table; other questions use a sorted list, built when first asked
 * for and dropped when many changes come without a question. Rows leave in two steps: Detach takes
 * them out of the indexes, Free destroys them.
 */
#include "tables/core.h"

#include <cmath>
#include <new>

namespace tables {
namespace {

constexpr size_t blockSize = 256;  // of sorted rows; full blocks are twice as long

int compareKeys(const Key_s& a, const Key_s& b) {  // both of one kind
    // A plain difference could overflow for keys that lie far apart.
    if (a.kind == Key_s::Integer) return (a.integer > b.integer) - (a.integer < b.integer);
    if (a.kind == Key_s::Text) return a.AsText().compare(b.AsText());
    const bool noA = std::isnan(a.real), noB = std::isnan(b.real);  // what is no number stands behind all numbers
    return noA || noB ? noA - noB : (a.real > b.real) - (a.real < b.real);
}

// Maps a key to an unsigned number of the same order, so that two different numbers settle a
// comparison without reading the rows. Turning the sign bit puts -1, as 0x7FFFFFFFFFFFFFFF, just
// before 0, as 0x8000000000000000.
uint64_t orderedBits(const Key_s& key) {
    constexpr uint64_t sign = uint64_t{1} << 63;
    if (key.kind == Key_s::Integer) return static_cast<uint64_t>(key.integer) ^ sign;
    if (key.kind == Key_s::Real) {
        if (std::isnan(key.real)) return ~uint64_t{0};
        const auto bits = std::bit_cast<uint64_t>(key.real + 0.0);  // -0.0 equals 0.0
        // Among negative reals a larger magnitude must come earlier, so all their bits are turned
        // over; the others get the sign bit and lie above them. The all-ones value of NaN is above
        // infinity too.
        return bits & sign ? ~bits : bits | sign;
    }
    uint64_t bits = 0;
    // The first byte lands highest: "ab" becomes 0x6162000000000000. Texts that share their first
    // eight bytes get the same number, so for texts an equal prefix proves nothing yet.
    for (size_t i = 0; i < 8; i++) bits = bits << 8 | (i < key.length ? static_cast<unsigned char>(key.text[i]) : 0);
    return bits;
}

uint64_t hashKeys(std::span<const Key_s> keys) {
    uint64_t hash = 0;
    for (const Key_s& key : keys) {
        // Reals go through orderedBits because -0.0 and 0.0 compare as equal and so must have one
        // hash.
        const uint64_t bits = key.kind == Key_s::Integer ? static_cast<uint64_t>(key.integer)
                              : key.kind == Key_s::Real  ? KeyTable_c::Mix(orderedBits(key))
                                                         : std::hash<std::string_view>()(key.AsText());
        // A single integer key is its own hash. Later keys are mixed with their position, so that
        // order counts: (1, 2) gives 1 + Mix(3), but (2, 1) gives 2 + Mix(2).
        hash = &key == keys.data() ? bits : hash + KeyTable_c::Mix(bits + static_cast<uint64_t>(&key - keys.data()));
    }
    return hash;
}

}  // namespace

// There must be a slot not in use, or the search never ends; CoreIndex_c::Add makes room
// beforehand. The step is odd, so in a table whose length is a power of two it reaches every slot.
void KeyTable_c::Add(uint64_t hash, RowNumber_t row) {
    const uint64_t mixed = Mix(hash);
    size_t place = Place(hash);
    while (slots[place & mask] < Deleted) place += mixed >> tagBits | 1;
    uint64_t& slot = slots[place & mask];
    // A Deleted slot that is used again was counted in taken already; only a Free one adds to it.
    taken += slot == Free;
    living++;
    slot = static_cast<uint64_t>(row) << tagBits | (mixed & tagMask);
}

// The entry must be in the table, since the loop stops at nothing else. Its slot becomes Deleted
// and not Free, so that searches which stepped over it for another row still go on past it.
void KeyTable_c::Remove(uint64_t hash, RowNumber_t row) {
    const uint64_t mixed = Mix(hash), wanted = static_cast<uint64_t>(row) << tagBits | (mixed & tagMask);
    size_t place = Place(hash);
    while (slots[place & mask] != wanted) place += mixed >> tagBits | 1;
    slots[place & mask] = Deleted;
    living--;
}

// ---- Index

CoreIndex_c::CoreIndex_c(const Core_c& core, bool unique, std::vector<Column_s> columns)
    : core(core),
      unique(unique),
      columns(std::move(columns)),
      isByNumber(unique && this->columns.size() == 1 && this->columns[0].kind == Key_s::Integer &&
                 this->columns[0].size == sizeof(int32_t)),
      numberOffset(this->columns[0].offset) {}

CoreIndex_c::Keys_c CoreIndex_c::KeysOf(const void* row) const {
    Keys_c keys;
    for (const Column_s& column : columns)
        keys.keys[keys.count++] = column.read(static_cast<const std::byte*>(row) + column.offset, column.size);
    return keys;
}

// Brings the keys to the kinds of their columns, as compareKeys and the hash need. For an integer
// column 3.0 becomes 3, while 3.5, NaN and infinity fail, and the caller then finds nothing. The
// bound 9e18 is below 2^63, about 9.22e18, so the cast can't overflow.
bool CoreIndex_c::Fit(std::span<const Key_s> keys, Keys_c& fitted) const {
    if (keys.size() > columns.size()) return false;
    for (const Key_s& key : keys) {
        const Key_s::Kind_e kind = columns[fitted.count].kind;
        Key_s& out = fitted.keys[fitted.count++] = key;
        if (key.kind == kind) continue;
        if (key.kind == Key_s::Integer && kind == Key_s::Real)
            out = Key_s(static_cast<double>(key.integer));
        else if (key.kind == Key_s::Real && kind == Key_s::Integer && std::trunc(key.real) == key.real && std::abs(key.real) < 9e18)
            out = Key_s(static_cast<int64_t>(key.real));
        else
            return false;
    }
    return true;
}

RowNumber_t CoreIndex_c::Find(std::span<const Key_s> leading) const {
    Keys_c keys;
    if (!Fit(leading, keys)) return NoRow;
    // Only a full key can be looked up by hash. A leading part of it, or an index that isn't
    // unique, gets the first match in sorted order.
    if (unique && leading.size() == columns.size()) return FindHashed(hashKeys(keys), keys);
    Sort();
    const uint64_t prefix = leading.empty() ? 0 : orderedBits(keys.keys[0]);
    const auto [block, entry] = FindSorted([&](const Sorted_s& row) { return Compare(row, keys, prefix) < 0; });
    return block < sorted.size() && Compare(sorted[block][entry], keys, prefix) == 0 ? sorted[block][entry].row : NoRow;
}

// Both bounds are included, and an empty one is open. With the keys 1, 2, 2, 4 and the bounds 2
// and 2, the first search stops at entry 1 and the second, because of its <=, at entry 3, so both
// rows with 2 are returned.
std::vector<RowNumber_t> CoreIndex_c::Select(std::span<const Key_s> from, std::span<const Key_s> to) const {
    std::vector<RowNumber_t> rows;
    Keys_c first, last;
    if (!Fit(from, first) || !Fit(to, last)) return rows;
    Sort();
    const uint64_t firstPrefix = from.empty() ? 0 : orderedBits(first.keys[0]), lastPrefix = to.empty() ? 0 : orderedBits(last.keys[0]);
    auto [block, entry] = FindSorted([&](const Sorted_s& row) { return Compare(row, first, firstPrefix) < 0; });
    const auto [endBlock, endEntry] = FindSorted([&](const Sorted_s& row) { return Compare(row, last, lastPrefix) <= 0; });
    // When the end lies behind all rows, endBlock is sorted.size() and endEntry 0, so the loop
    // stops before it would touch that block.
    for (; block < endBlock || (block == endBlock && entry < endEntry); block++, entry = 0) {
        const size_t end = block == endBlock ? endEntry : sorted[block].size();
        for (; entry < end; entry++) rows.push_back(sorted[block][entry].row);
    }
    return rows;
}

bool CoreIndex_c::HasKeys(RowNumber_t row, std::span<const Key_s> keys) const {
    const auto* members = static_cast<const std::byte*>(core.Place(row));
    for (size_t i = 0; i < keys.size(); i++)
        if (compareKeys(columns[i].read(members + columns[i].offset, columns[i].size), keys[i]) != 0) return false;
    return true;
}

RowNumber_t CoreIndex_c::FindHashed(uint64_t hash, std::span<const Key_s> keys) const {
    // Different keys may share a hash, so the keys of each candidate row are compared as well.
    return hashed.Find(hash, [&](RowNumber_t row) { return HasKeys(row, keys); });
}

void CoreIndex_c::Reserve(size_t rows) {
    if (unique) hashed.MakeRoom(rows, [this](RowNumber_t row) { return hashKeys(KeysOf(core.Place(row))); });
}

// The row must already lie in its place, where its keys are read. A duplicate is refused before
// anything changes, so this index needs no undoing.
bool CoreIndex_c::Add(RowNumber_t row) {
    if (unique) {
        const Keys_c keys = KeysOf(core.Place(row));
        const uint64_t hash = hashKeys(keys);
        if (FindHashed(hash, keys) != NoRow) return false;
        Reserve(hashed.Size() + 1);
        hashed.Add(hash, row);
    }
    if (!KeepSorted()) return true;
    const Sorted_s added = MakeSorted(row);
    auto [block, entry] = FindSorted([&](const Sorted_s& other) { return IsLess(other, added); });
    if (block == sorted.size()) {  // behind all others
        if (sorted.empty() || sorted.back().size() == 2 * blockSize) sorted.emplace_back().reserve(2 * blockSize);
        sorted.back().push_back(added);
        return true;
    }
    // A full block of 512 entries is cut into two of 256. A new entry for place 300 then goes to
    // place 44 of the second block; one for place 256 goes to the end of the first.
    if (sorted[block].size() == 2 * blockSize) {
        std::vector<Sorted_s> second(sorted[block].begin() + blockSize, sorted[block].end());
        sorted[block].resize(blockSize);
        sorted.insert(sorted.begin() + static_cast<ptrdiff_t>(block) + 1, std::move(second));
        if (entry > blockSize) {
            block++;
            entry -= blockSize;
        }
    }
    sorted[block].insert(sorted[block].begin() + static_cast<ptrdiff_t>(entry), added);
    return true;
}

// Looks for the entry by the row's present keys, so it must run before the row is changed or
// destroyed.
void CoreIndex_c::Remove(RowNumber_t row) {
    if (unique) hashed.Remove(hashKeys(KeysOf(core.Place(row))), row);
    if (!KeepSorted()) return;
    const Sorted_s removed = MakeSorted(row);
    const auto [block, entry] = FindSorted([&](const Sorted_s& other) { return IsLess(other, removed); });
    sorted[block].erase(sorted[block].begin() + static_cast<ptrdiff_t>(entry));
    // FindSorted reads the last entry of a block, so no empty block may stay.
    if (sorted[block].empty()) sorted.erase(sorted.begin() + static_cast<ptrdiff_t>(block));
}

void CoreIndex_c::Clear() {
    hashed = {};
    sorted = {};
    sortedIsValid = false;
}

bool CoreIndex_c::KeepSorted() {
    // With 1000 rows the limit is 250 + 64 = 314: the 315th change since the last question drops
    // the list, and later changes cost nothing until Sort builds it again.
    if (sortedIsValid && ++changesSinceAsked > core.Size() / 4 + 64) {
        sorted = {};
        sortedIsValid = false;
    }
    return sortedIsValid;
}

// Although const, it fills the list, so a mere question can change the index. The list is empty
// whenever sortedIsValid is false, which is why blocks can simply be appended.
void CoreIndex_c::Sort() const {
    changesSinceAsked = 0;
    if (sortedIsValid) return;
    std::vector<Sorted_s> all;
    all.reserve(core.Size());
    for (RowNumber_t row = core.FindLiving(0, core.End()); row < core.End(); row = core.FindLiving(row + 1, core.End()))
        all.push_back(MakeSorted(row));
    std::sort(all.begin(), all.end(), [this](const Sorted_s& a, const Sorted_s& b) { return IsLess(a, b); });
    // Blocks start half full, which leaves room for later rows: 600 rows make blocks of 256, 256
    // and 88.
    for (size_t i = 0; i < all.size(); i += blockSize)
        sorted.emplace_back(all.begin() + static_cast<ptrdiff_t>(i),
                            all.begin() + static_cast<ptrdiff_t>(std::min(i + blockSize, all.size())));
    sortedIsValid = true;
}

CoreIndex_c::Sorted_s CoreIndex_c::MakeSorted(RowNumber_t row) const {
    const Column_s& first = columns[0];
    return {orderedBits(first.read(static_cast<const std::byte*>(core.Place(row)) + first.offset, first.size)), row};
}

bool CoreIndex_c::IsLess(const Sorted_s& a, const Sorted_s& b) const {
    if (a.prefix != b.prefix) return a.prefix < b.prefix;
    if (a.row == b.row) return false;
    const auto *rowA = static_cast<const std::byte*>(core.Place(a.row)), *rowB = static_cast<const std::byte*>(core.Place(b.row));
    for (size_t i = columns[0].kind != Key_s::Text; i < columns.size(); i++) {  // the prefix of a number is the whole number
        const auto [offset, size, kind, read] = columns[i];
        if (const int order = compareKeys(read(rowA + offset, size), read(rowB + offset, size))) return order < 0;
    }
    // The row number makes the order strict even among equal keys, so Remove hits exactly its own
    // entry.
    return a.row < b.row;
}

// Looks only at as many columns as there are keys: every row that begins with them gives 0, and
// with no keys all rows do.
int CoreIndex_c::Compare(const Sorted_s& entry, std::span<const Key_s> keys, uint64_t prefix) const {
    if (keys.empty()) return 0;
    if (entry.prefix != prefix) return entry.prefix < prefix ? -1 : 1;
    for (size_t i = columns[0].kind != Key_s::Text; i < keys.size(); i++) {
        const auto* row = static_cast<const std::byte*>(core.Place(entry.row));
        if (const int order = compareKeys(columns[i].read(row + columns[i].offset, columns[i].size), keys[i])) return order;
    }
    return 0;
}

template <class Before>
std::pair<size_t, size_t> CoreIndex_c::FindSorted(Before before) const {  // the first place that is not before: block, entry
    // The condition must hold for a first run of entries and for none after it. If it holds for
    // the last entry of a block, the whole block can be skipped.
    const auto block = std::partition_point(sorted.begin(), sorted.end(), [&](const auto& rows) { return before(rows.back()); });
    if (block == sorted.end()) return {sorted.size(), 0};
    return {block - sorted.begin(), std::partition_point(block->begin(), block->end(), before) - block->begin()};
}

// ---- Table

Core_c::Core_c(const RowType_s& type) : type(type) {}

Core_c::~Core_c() { Clear(); }

RowNumber_t Core_c::Insert(void* row) {
    if (static_cast<size_t>((next >> chunkBits) - firstChunk) == chunks.size()) {
        // Free spares the last chunk, where new rows still go, so its memory is checked here, when
        // it stops being the last.
        if (!chunks.empty()) ReleaseIfEmpty(chunks.back());
        chunks.emplace_back();
    }
    // A refused row doesn't use up its number, since next moves on only after success.
    if (!Enter(next, row)) return NoRow;
    return next++;
}

bool Core_c::Enter(RowNumber_t number, void* row) {
    Chunk_s& chunk = chunks[static_cast<size_t>((number >> chunkBits) - firstChunk)];
    if (!chunk.rows) chunk.rows = static_cast<std::byte*>(::operator new(type.size << chunkBits, std::align_val_t(type.alignment)));
    void* place = Place(number);
    type.take(place, row, type.size);
    for (size_t i = 0; i < indexes.size(); i++) {
        // If the third index refuses, i is 2, and the row is taken out of indexes 1 and 0 again.
        // The exchange then gives the caller the content back before the place is destroyed.
        if (indexes[i]->Add(number)) continue;
        while (i-- > 0) indexes[i]->Remove(number);
        type.exchange(row, place, type.size);
        type.destroy(place);
        return false;
    }
    // Row 70 has bit 6 of its chunk. The bits are set only after every index has agreed, so a
    // refused row never counts as living.
    const uint64_t bit = uint64_t{1} << (number & 63);
    chunk.living |= bit;
    chunk.made |= bit;
    size++;
    return true;
}

bool Core_c::Update(RowNumber_t number, void* row) {
    void* place = Row(number);
    std::vector<CoreIndex_c*> changed;
    for (const auto& index : indexes) {
        const auto keys = index->KeysOf(row);
        if (index->HasKeys(number, keys)) continue;
        // Every unique index is asked before the first change, so false leaves the row and the
        // indexes as they were. That is also why the results of Add below need no look.
        if (index->unique && index->Find(keys) != NoRow) return false;
        changed.push_back(index.get());
    }
    for (CoreIndex_c* index : changed) index->Remove(number);
    type.exchange(place, row, type.size);
    for (CoreIndex_c* index : changed) index->Add(number);
    return true;
}

// Ends the row's life for the indexes but keeps its content in place. The made bit stays set and
// holds the chunk's memory until Free is called.
void* Core_c::Detach(RowNumber_t number) {
    for (const auto& index : indexes) index->Remove(number);
    chunks[static_cast<size_t>((number >> chunkBits) - firstChunk)].living &= ~(uint64_t{1} << (number & 63));
    size--;
    return Place(number);
}

// Meant for a row that Detach has taken out: indexes, living and size are not touched here.
void Core_c::Free(RowNumber_t number) {
    type.destroy(Place(number));
    Chunk_s& chunk = chunks[static_cast<size_t>((number >> chunkBits) - firstChunk)];
    chunk.made &= ~(uint64_t{1} << (number & 63));
    if (&chunk != &chunks.back()) ReleaseIfEmpty(chunk);
    if (size == 0) DropEmptyChunks();
}

void Core_c::ReleaseIfEmpty(Chunk_s& chunk) {
    if (chunk.made) return;
    ::operator delete(chunk.rows, std::align_val_t(type.alignment));
    chunk.rows = nullptr;
}

void Core_c::DropEmptyChunks() {  // or the list of a queue that runs empty now and then would grow for ever
    if (chunks.empty()) return;
    // The search leaves out the last chunk, so that one remains for Insert. If the first three of
    // five are empty, firstChunk grows by 3 and two stay, and row numbers still lead to their
    // chunks.
    const auto used = std::find_if(chunks.begin(), chunks.end() - 1, [](const Chunk_s& chunk) { return chunk.made != 0; });
    firstChunk += used - chunks.begin();
    chunks.erase(chunks.begin(), used);
}

void Core_c::Clear() {
    for (const auto& index : indexes) index->Clear();
    size = 0;
    for (Chunk_s& chunk : chunks) {
        // Each turn drops the lowest bit: from binary 1100 the rows at 2 and 3 are destroyed. A
        // detached row isn't living and keeps its made bit, so its memory stays until Free.
        for (uint64_t living = std::exchange(chunk.living, 0); living; living &= living - 1) {
            type.destroy(chunk.rows + static_cast<size_t>(std::countr_zero(living)) * type.size);
            chunk.made &= ~(living & -living);
        }
        ReleaseIfEmpty(chunk);
    }
    DropEmptyChunks();
}

void Core_c::Reserve(size_t rows) {
    chunks.reserve((rows >> chunkBits) + 1);
    for (const auto& index : indexes) index->Reserve(rows);
}

CoreIndex_c* Core_c::AddIndex(bool unique, std::vector<Column_s> columns) {
    auto index = std::make_unique<CoreIndex_c>(*this, unique, std::move(columns));
    if (unique)
        for (RowNumber_t row = FindLiving(0, next); row < next; row = FindLiving(row + 1, next))
            if (!index->Add(row)) {
                // Duplicates among the rows don't make AddIndex fail: the index goes on as one
                // that isn't unique, which the caller can see in unique. Its half-filled hash
                // table is emptied, and Sort gathers the rows when first asked.
                index->unique = index->isByNumber = false;
                index->Clear();
                break;
            }
    return indexes.emplace_back(std::move(index)).get();
}

void Core_c::DropIndex(CoreIndex_c* index) {
    // The index is destroyed here, so the pointer that AddIndex returned must not be used any
    // more.
    std::erase_if(indexes, [&](const auto& other) { return other.get() == index; });
}

}  // namespace tables
