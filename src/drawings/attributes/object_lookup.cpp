/*
 * Fetches drawing objects by identifier, gathers the valid ones in a map that owns them, and
 * copies text into buffers of fixed size.
 */
#include "drawings/attributes/object_lookup.h"

#include <algorithm>

#include "plana/drawings.h"

std::unique_ptr<drObject_c> grGetValidDrawingObject(int id, int view) {
    std::unique_ptr<drObject_c> object = drawings::Drawings_i::Get()->GetObjectById(id, view);
    return object && object->IsValid() ? std::move(object) : nullptr;
}

void grCollectDrawingObjects(std::span<const int> ids, grDrawingObjects_t& objects) {
    constexpr int leftOut = 10;
    // An identifier that is already in the map keeps its object, and the one just fetched is
    // dropped.
    for (const int id : ids)
        if (auto object = grGetValidDrawingObject(id, 0); object && object->GetType() != leftOut)
            objects.try_emplace(id, std::move(object));
}

void grCollectSetValues(const grDrawingObjects_t& set, std::vector<drObject_c*>& objects) {
    for (const auto& [id, object] : set) objects.push_back(object.get());
}

void grCopyTextToBuffer(char (&buffer)[4096], std::string_view text) {
    // One byte is left for the closing zero. Bytes of the form 10xxxxxx continue a UTF-8 letter,
    // so the cut moves back to where the letter begins: one at bytes 4094 and 4095 is left out
    // whole, and the size becomes 4094.
    size_t size = std::min(text.size(), sizeof buffer - 1);
    while (size && size < text.size() && (text[size] & 0xC0) == 0x80) --size;
    buffer[text.copy(buffer, size)] = 0;
}
