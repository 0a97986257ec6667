/*
 * Keeps the lists of partners, which stand as text in the attributes of parts, in step when parts
 * are renumbered, divided or made one. A list is parsed into numbers, changed and written anew in
 * one form, and a minus sign survives the change of number. Where a part gets another number, the
 * lists of those that name it are changed as well as its own. A list left empty is set as no value
 * instead of as empty text.
 */
#include "corpa/objects/partner_lists.h"

#include <algorithm>
#include <cstdlib>

#include "corpa/objects/access.h"

namespace model::objects {

namespace {

Ids_t partnersOf(const store::Object_s& part) {
    const store::Value_t* value = part.Attribute(connectedPartsAttribute);
    const std::string* text = value ? std::get_if<std::string>(value) : nullptr;
    return text ? ReadConnectedParts(*text) : Ids_t();
}

void setPartners(int part, const Ids_t& ids) {
    const std::string list = WriteConnectedParts(ids);
    db().SetAttribute(part, connectedPartsAttribute, list.empty() ? std::nullopt : std::optional<store::Value_t>(list));
}

void renumber(int part, const std::function<int(int)>& newId) {
    if (partnersOf(*find(part)).empty()) return;
    store::Attributes_t attributes = *find(part)->attributes;
    RenumberPartners(attributes, newId);
    db().SetAttributes(part, std::move(attributes));
}

Ids_t partsThatName(int part) {  // only analysis models ask for them
    Ids_t parts;
    if (!db().Referrers(part, DB_ANALYSIS_PART).empty())
        for (const int id : db().Ids(DB_PART))
            if (const Ids_t partners = partnersOf(*find(id)); has(partners, part) || has(partners, -part)) parts.push_back(id);
    return parts;
}

}  // namespace

// "12,-7 o17 0x1F" gives 12, -7, 15 and 31: a leading o means octal and is cut out, as strtol
// doesn't know it, while 0x may stay. Text that is no number comes out as 0 and is dropped.
Ids_t ReadConnectedParts(const std::string& text) {
    Ids_t ids;
    constexpr char separators[] = " ,:;";
    for (size_t at = text.find_first_not_of(separators); at != text.npos;) {
        const size_t end = std::min(text.find_first_of(separators, at), text.size());
        std::string piece = text.substr(at, end - at);
        const size_t digits = piece.find_first_not_of("-+");
        int base = 10;
        if (digits != piece.npos && (piece[digits] == 'o' || piece[digits] == 'O')) {
            base = 8;
            piece.erase(digits, 1);
        }
        if (digits != piece.npos && (piece.substr(digits, 2) == "0x" || piece.substr(digits, 2) == "0X")) base = 16;
        if (const int id = static_cast<int>(std::strtol(piece.c_str(), nullptr, base))) ids.push_back(id);
        at = text.find_first_not_of(separators, end);
    }
    return ids;
}

// Those to be joined come first, then the negative ones, each in their order: 5, -3, 0, 8 becomes
// "5 8 -3".
std::string WriteConnectedParts(const Ids_t& ids) {
    std::string text;
    for (const bool wanted : {true, false})
        for (const int id : ids)
            if (id && (id > 0) == wanted) text += (text.empty() ? "" : " ") + std::to_string(id);
    return text;
}

void RenumberPartners(store::Attributes_t& attributes, const std::function<int(int)>& newId) {
    const store::Value_t* value = attributes.Get(connectedPartsAttribute);
    const std::string* text = value ? std::get_if<std::string>(value) : nullptr;
    if (!text) return;
    Ids_t partners = ReadConnectedParts(*text);
    bool isLeft = false;  // by one that it is joined to
    // newId gets the number without its sign. If 4 becomes 9 and 6 is left, 4 and -6 turn into 9
    // and 0, and the 0 falls out on writing.
    for (int& id : partners) {
        const int partner = newId(std::abs(id));
        isLeft |= id > 0 && !partner;
        id = id > 0 ? partner : -partner;
    }
    if (isLeft) attributes.Set(onlyThoseAttribute, std::nullopt);  // or else nothing would hold it
    const std::string list = WriteConnectedParts(partners);
    attributes.Set(connectedPartsAttribute, list.empty() ? std::nullopt : std::optional<store::Value_t>(list));
}

// Each piece only drops partners from the list that it has, so second must hold its copy by now.
void SharePartners(int first, int second, const std::function<bool(int)>& isOnSecond) {
    for (const int partner : partsThatName(first))
        if (isOnSecond(partner)) renumber(partner, [&](int id) { return id == first ? second : id; });
    renumber(second, [&](int id) { return isOnSecond(id) ? id : 0; });
    renumber(first, [&](int id) { return isOnSecond(id) ? 0 : id; });
    // Comes after the renumbering, which takes this attribute from a piece that loses one it was
    // joined to. A piece that still has it must name the other, or it would not be joined to it.
    for (const auto& [piece, other] : {std::pair(first, second), {second, first}}) {
        if (!find(piece)->Attribute(onlyThoseAttribute)) continue;
        Ids_t partners = partnersOf(*find(piece));
        partners.push_back(other);
        setPartners(piece, partners);
    }
}

void JoinPartners(int kept, int gone) {
    for (const int partner : partsThatName(gone))
        if (partner != kept) renumber(partner, [&](int id) { return id == gone ? kept : id; });
    const Ids_t before = partnersOf(*find(kept));
    Ids_t all;
    // The list of the kept part goes first, so its sign wins: 3, -4 and then 4, 5 give 3, -4, 5.
    // Both parts must still exist here.
    for (const Ids_t& partners : {before, partnersOf(*find(gone))})
        for (const int id : partners)
            if (std::abs(id) != kept && std::abs(id) != gone && !has(all, id) && !has(all, -id)) all.push_back(id);
    if (all != before) setPartners(kept, all);
}

}  // namespace model::objects
