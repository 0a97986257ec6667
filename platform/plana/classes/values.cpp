/*
 * Turns the records of drawing objects into values that callers can read and change, and back
 * again. Polygons guard their corners by index, fonts pass between a family name with style words
 * behind it and separate switches, and placing attributes between a number of bits and four
 * booleans. Content items and view labels hold no copy: they point into a record, so a change
 * lands there at once and the record must outlive them. Tag texts go through the text store, and
 * the record keeps what StoreText answers.
 */
#include "plana/classes/values.h"

#include <cmath>

#include "fundora/text.h"
#include "plana/drawings.h"

// Polygons ----------------------------------------------------------------------------------------------------------------------------

bool grclaPolygon_c::GetPointAt(int i, Vector_c& p) const {
    // On a wrong index p keeps its old value, so look at the answer before using it.
    if (i < 0 || i >= GetCount()) return false;
    p = vertices[i].point;
    return true;
}

bool grclaPolygon_c::GetBulgeAt(int i, double& bulge) const {
    if (i < 0 || i >= GetCount()) return false;
    bulge = vertices[i].bulge;
    return true;
}

bool grclaPolygon_c::SetPointAt(int i, const Vector_c& p) {
    if (i < 0 || i >= GetCount()) return false;
    vertices[i].point = p;
    return true;
}

bool grclaPolygon_c::SetBulgeAt(int i, double bulge) {
    if (i < 0 || i >= GetCount()) return false;
    vertices[i].bulge = bulge;
    return true;
}

// The old bulges go with the old corners, so set bulges after the points, not before.
void grclaPolygon_c::SetPoints(const std::vector<Vector_c>& points) {
    vertices.clear();
    for (const Vector_c& p : points) vertices.push_back({p, 0});
}

// Fonts -------------------------------------------------------------------------------------------------------------------------------

drFont_c::drFont_c(const drFont_s& record) : name(record.FontName), height(record.height), colour(record.text_colour) {
    const auto take = [this](std::string_view style) {  // the styles stand behind the family, as the graphics kit reads them
        if (!name.ends_with(style)) return false;
        name.resize(name.size() - style.size());
        return true;
    };
    // Only the end of the name is looked at, so the styles come off in the reverse of the order in
    // which Record() adds them. "romsim Bold Italic" loses " Italic", then " Bold", and leaves
    // "romsim"; asking for bold first would miss it.
    underline = take(" Underline");
    italic = take(" Italic");
    bold = take(" Bold");
}

drFont_s drFont_c::Record() const {
    return {name + (bold ? " Bold" : "") + (italic ? " Italic" : "") + (underline ? " Underline" : ""), colour, height};
}

std::string drFont_c::ToString() const {
    return name + ';' + tools::ShortestNumber(height) + ';' + std::to_string(colour) + (bold ? ";1" : ";0") + (italic ? ";1" : ";0") +
           (underline ? ";1" : ";0");
}

drFont_c drFont_c::Parse(const std::string& text) {
    std::vector<std::string> fields(1);
    for (const char c : text) c == ';' ? fields.emplace_back() : fields.back() += c;
    // Makes the six reads below valid for any input: "romsim;3.5" has two fields and gets four
    // empty ones, and fields past the sixth are dropped.
    fields.resize(6);
    drFont_c font;
    if (!fields[0].empty()) font.name = fields[0];
    // An unreadable, zero or negative height leaves the default of 2.5.
    if (const auto height = tools::ReadNumber(fields[1]); height && *height > 0) font.height = *height;
    font.colour = tools::ReadInteger(fields[2]).value_or(font.colour);
    font.bold = tools::ReadInteger(fields[3]).value_or(0) != 0;
    font.italic = tools::ReadInteger(fields[4]).value_or(0) != 0;
    font.underline = tools::ReadInteger(fields[5]).value_or(0) != 0;
    return font;
}

// Placing -----------------------------------------------------------------------------------------------------------------------------

grclaPlacingAttributes_c::grclaPlacingAttributes_c(const drPlacing_s& record)
    : free(record.mode == 0),
      distances{record.min, record.margin, record.max_search},
      quarters{(record.quarters & 1) != 0 || record.quarters == 0, (record.quarters & 2) != 0, (record.quarters & 4) != 0,
               (record.quarters & 8) != 0} {}

drPlacing_s grclaPlacingAttributes_c::Record() const {
    // Second and fourth give 2 + 8 = 10. With none set 1 is written, which agrees with the
    // constructor, where 0 reads as the first quarter.
    const int bits = quarters.first + 2 * quarters.second + 4 * quarters.third + 8 * quarters.fourth;
    return {free ? 0 : 1, bits ? bits : 1, distances.minimum, distances.search, distances.margin};
}

// Tags --------------------------------------------------------------------------------------------------------------------------------

namespace {

// The bits must lie within the mask, or they would set flags that belong to another setting.
bool change(int& flags, int mask, int bits) {
    flags = (flags & ~mask) | bits;
    return true;
}

}  // namespace

bool drContentItem_c::SetOffsets(double horizontal, double vertical, int follow) {
    content->HorizontalOffset = horizontal;
    content->VerticalOffset = vertical;
    if (follow) content->take_offsets = false;
    return true;
}

bool drContentItem_c::GetOffsets(double& horizontal, double& vertical) const {
    horizontal = content->HorizontalOffset;
    vertical = content->VerticalOffset;
    return true;
}

bool drContentItem_c::SetText(const std::string& text, int follow) {
    content->content = drawings::Drawings_i::Get()->StoreText(content->content, text);
    if (follow) content->take_content = false;
    return true;
}

std::string drContentItem_c::GetText() const { return drawings::Drawings_i::Get()->GetStoredText(content->content); }

bool drContentItem_c::SetRotation(int rotation, int follow) {
    content->TextRotation = rotation;
    if (follow) content->take_rotation = false;
    return true;
}

int drContentItem_c::GetRotation() const { return content->TextRotation; }

bool drContentItem_c::SetPosition(int position, int follow) {
    // Position has the lowest four flag bits, so a larger number would spill into the show-on and
    // alignment bits.
    if (position < 0 || position > 15) return false;
    // Position, show-on and alignment share this one switch, so setting one of them with follow
    // clears it for all three.
    if (follow) content->take_flags = false;
    return change(content->flags, 0xf, position);
}

int drContentItem_c::GetPosition() const { return content->flags & 0xf; }

bool drContentItem_c::SetShowOn(int on, int follow) {
    if (follow) content->take_flags = false;
    return change(content->flags, 0x60, (on & 3) * 0x20);
}

int drContentItem_c::GetShowOn() const { return (content->flags & 0x60) / 0x20; }

bool drContentItem_c::SetAlignment(int alignment, int follow) {
    if (follow) content->take_flags = false;
    // Centre has no bit of its own: right is 0x80, left 0x100, and any other value clears both,
    // which GetAlignment reads as 1.
    return change(content->flags, 0x180, alignment == 2 ? 0x80 : alignment == 0 ? 0x100 : 0);
}

int drContentItem_c::GetAlignment() const { return content->flags & 0x80 ? 2 : content->flags & 0x100 ? 0 : 1; }

grclaViewLabel_c::grclaViewLabel_c(drLabel_s& label) : label(label) {
    for (int i = 0; i < 5; ++i) tags[i] = drContentItem_c(&label.tags[i]);
}
