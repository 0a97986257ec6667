/*
 * Turns representation rows into files made of sections and back, and keeps the list of custom
 * colours used last for as long as the program runs. Loading checks title and version, then reads
 * row after row through one SectionReader_s, and hands the rows over only when all of them were
 * sound. Storing writes the current version only. The used colours have a file of their own,
 * written and read with the same helpers. Sections and their values must keep the same order in
 * writeRow and in the reading code.
 */
#include "groups/representation/representation_files.h"

#include <algorithm>

#include "base/attributes/attribute_lists.h"
#include "base/messages/message_dialogs.h"
#include "fundora/archive.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "plana/drawings.h"

namespace {

using Row = dia_object_representation_table_t;

constexpr const char *title = "REPRESENTATIONS", *currentVersion = "1.04", *limitsSection = "SECTION_UTILITY_LIMITS",
                     *mainSection = "SECTION_OBJECT_REP", *attributeSection = "SECTION_OBJECT_REP_BY_ATTRIBUTE",
                     *rgbSection = "SECTION_OBJECT_REP_RGB_VALUE", *usedSection = "SECTION_USED_CUSTOM_COLORS_RGB_VALUE";

// Codes without duplicates, the oldest first. Only diaRememberCustomColor adds to it, and it keeps
// the number at ten or less. The span from diaGetUsedCustomColors looks into this list, so it
// holds only until the next change.
std::vector<int> usedColors;

// A component outside 0 to 255 becomes 0, as it would spill into its neighbours in the packed
// code: 300, 16, 0 is taken as 0, 16, 0 and gives 100 + 16 × 256 = 4196.
int customCodeOf(int red, int green, int blue) {
    const auto valid = [](int component) { return component < 0 || component > 255 ? 0 : component; };
    return diaCustomColorCode(valid(red), valid(green), valid(blue));
}

void writeSection(Archive_c& archive, const char* name, const auto&... values) {
    archive.WriteSectionBegin(name);
    ((archive << values << "\n"), ...);
    archive.WriteSectionEnd();
}

struct SectionReader_s {
    Archive_c& archive;
    bool isSound = true;  // each section had its values

    bool Read(const char* name, auto&... values) {  // whether it is there
        if (!archive.ReadSectionBegin(name)) return false;
        // Reading stops at the first value that fails, and the flag then stays false. Read still
        // returns true for such a section, so callers have to check isSound as well.
        isSound &= ((archive >> values).Good() && ...);
        qzAssert(archive.ReadSectionEnd(), "!\"Representation file corrupt.\"");
        return true;
    }
};

// One serves for all rows of a file: what a row leaves out, it has from the row before.
struct diaObjectRepresentationTableFile_ci {
    std::string group = "All", colour = "-2", attribute = diaSettingNotDefined;
    int transparency = 10;
    double limits[4] = {0.5, 0.9, 1.0, 1.2};
    int red = -1, green = -1, blue = -1;

    bool Read(SectionReader_s& file, const std::string& version) {  // whether there was a row
        // Sections may be missing, so the results are gathered with |=: each one is tried, and a
        // single one is enough for a row.
        bool isThere = file.Read(limitsSection, limits[0], limits[1], limits[2], limits[3]);
        isThere |= file.Read(mainSection, group, colour, transparency);

        // Versions 1.00 to 1.02 have a second text after the attribute, which is read only to get
        // past it.
        std::string dropped;
        if (version == currentVersion || version == "1.03") isThere |= file.Read(attributeSection, attribute);
        if (version == "1.02") isThere |= file.Read(attributeSection, attribute, dropped);
        if (version == "1.00" || version == "1.01") isThere |= file.Read("SECTION_OBJECT_REP_BY_ANALYSIS", attribute, dropped);

        if (version != currentVersion || !file.Read(rgbSection, red, green, blue)) return isThere;
        // For a custom colour the components decide, not the code in the file: 255, 0, 0 gives
        // 355, also when the code there is -8. For other colours the components are read but have
        // no effect.
        if (Code() == diaAskColor || diaIsCustomColor(Code())) colour = std::to_string(customCodeOf(red, green, blue));
        return true;
    }

    // Text that is no whole number counts as by class instead of making the file unreadable.
    int Code() const { return tools::ReadInteger(colour).value_or(diaColorByClass); }

    Row ToRow(int id) const {
        Row row{.rowId = id, .transparency = transparency};
        tools::CopyUtf8(row.group, group);
        tools::CopyUtf8(row.attribute, attribute);
        std::ranges::copy(limits, row.limits);
        row.SetColour(Code());
        return row;
    }
};

void writeRow(Archive_c& archive, Row row) {
    // An empty text is written as the placeholder, so that its line isn't left blank.
    const auto defined = [](const char* text) { return *text ? text : diaSettingNotDefined; };
    // The row is a copy. Its components are derived again from the code, so that both agree in the
    // file; any colour that isn't a custom one gets -1 three times.
    row.SetColour(row.colour);
    writeSection(archive, limitsSection, row.limits[0], row.limits[1], row.limits[2], row.limits[3]);
    writeSection(archive, mainSection, defined(row.group), std::to_string(row.colour), row.transparency);
    writeSection(archive, attributeSection, defined(row.attribute));
    writeSection(archive, rgbSection, row.red, row.green, row.blue);
}

std::string usedColorsPath(const char* mode) {
    return drawings::Drawings_i::Get()->FindAttributeFile("used_custom_colors.clr", "attributes", mode);
}

}  // namespace

// ---- Representations

bool diaReadRepresentationFile(Archive_c& archive, diaRepresentationRows_t& rows) {
    std::string version, label;
    if (!archive.ReadSectionBegin(title) || !archive.ReadVersionNumber(version)) return false;
    // Another version is only logged. The row reader uses it to pick the sections to look for.
    if (version != currentVersion)
        logPrintf(1, "Object representation file version '%s' doesn't match with the current file version '%s'.\n", version.c_str(),
                  currentVersion);

    SectionReader_s file{archive};
    int count = 0;
    // Version 1.00 has a default representation ahead of the rows. Its values are skipped, and the
    // count read here is replaced by the real one below.
    if (double dropped = 0; version == "1.00") {
        file.Read("SECTION_DEFAULT_REPRESENTATION", count);
        file.Read(limitsSection, dropped, dropped, dropped, dropped);
    }
    if (!(archive >> label).Good() || !(archive >> count).Good() || count < 0) return false;

    diaRepresentationRows_t read;
    // Each pass must find at least one section: with a count of 5 and only three rows in the file,
    // the fourth pass returns false.
    for (diaObjectRepresentationTableFile_ci row; std::ssize(read) < count;) {
        if (!row.Read(file, version) || !file.isSound) return false;
        read.push_back(row.ToRow(int(read.size()) + 1));
    }
    if (!archive.ReadSectionEnd()) return false;  // more rows than it said
    rows = std::move(read);
    return true;
}

bool diaWriteRepresentationFile(Archive_c& archive, std::span<const Row> rows) {
    if (!archive.WriteSectionBegin(title) || !archive.WriteVersionNumber(currentVersion)) return false;
    archive << "Count=" << int(rows.size()) << "\n";
    for (const Row& row : rows) writeRow(archive, row);
    return archive.WriteSectionEnd();
}

bool diaLoadRepresentationRows(const std::string& path, diaRepresentationRows_t& rows) {
    Archive_c archive;
    // A file that can't be opened is only logged; the message box is for one that opens but can't
    // be read.
    if (!archive.Open(path, Archive_c::Load)) {
        logPrintf(1, "Opening saved representation %s did not succeed.\n", path.c_str());
        return false;
    }
    if (diaReadRepresentationFile(archive, rows)) return true;
    msgShowMessage1Dialog("dialog_err", "representation_unreadable", path, msgWarning);
    return false;
}

bool diaStoreRepresentationRows(const std::string& path, std::span<const Row> rows) {
    Archive_c archive;
    // Closing is part of the success, as data may reach the disk only then.
    const bool isStored = archive.Open(path, Archive_c::Store) && diaWriteRepresentationFile(archive, rows) && archive.Close();
    // Done after a failure too, since the file may have been touched by then.
    ClearAttributeFileCache();
    if (!isStored) msgShowMessage1Dialog("dialog_err", "representation_not_saved", path, msgError);
    return isStored;
}

// ---- Custom colours

std::span<const int> diaGetUsedCustomColors() { return usedColors; }
void diaClearUsedCustomColors() { usedColors.clear(); }

void diaRememberCustomColor(int red, int green, int blue) {
    const int code = customCodeOf(red, green, blue);
    // Removing the code first moves a colour that is chosen again to the newest place. A full list
    // then has nine left, so no other colour is pushed out.
    std::erase(usedColors, code);
    if (usedColors.size() == diaMostCustomColors) usedColors.erase(usedColors.begin());
    usedColors.push_back(code);
}

bool diaReadUsedCustomColors() {
    const std::string path = usedColorsPath("r");
    Archive_c archive;
    if (path.empty() || !archive.Open(path, Archive_c::Load)) return false;
    SectionReader_s file{archive};
    // The soundness is checked last, so a section that lacks a value ends the loop before its
    // colour is remembered. Colours are added in the order of the file, which keeps the oldest
    // first.
    for (int red, green, blue; usedColors.size() < diaMostCustomColors && file.Read(usedSection, red, green, blue) && file.isSound;)
        diaRememberCustomColor(red, green, blue);
    return true;
}

bool diaWriteUsedCustomColors() {
    const std::string path = usedColors.empty() ? "" : usedColorsPath("w");
    Archive_c archive;
    if (path.empty() || !archive.Open(path, Archive_c::Store)) return false;
    // The row serves only to unpack each code into its three components.
    for (Row colour; const int code : usedColors) {
        colour.SetColour(code);
        writeSection(archive, usedSection, colour.red, colour.green, colour.blue);
    }
    const bool isStored = archive.Close();
    ClearAttributeFileCache();
    return isStored;
}
