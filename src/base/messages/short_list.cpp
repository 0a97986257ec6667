/*
 * Joins up to six names with commas and adds the number of the others: eight names end with " +
 * 2", six have no such end, and none give an empty text.
 */
#include "base/messages/short_list.h"

std::string msgShortList(const std::vector<std::string>& names) {
    constexpr size_t most = 6;
    std::string text;
    for (size_t i = 0; i < names.size() && i < most; ++i) text += (i ? ", " : "") + names[i];
    if (names.size() > most) text += " + " + std::to_string(names.size() - most);
    return text;
}
