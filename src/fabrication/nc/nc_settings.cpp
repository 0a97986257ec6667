/*
 * Converts named NC file settings between their stored form, an entry in memory and the record
 * that a run works from. Reading takes the stored values one by one into a fresh entry and parses
 * the rule lines into its classification; writing goes the opposite way, with ToLines() giving the
 * rule lines. ToRecord() then lays an entry over a run record, whose own folders, path and name
 * stay where the entry has none. The collection of settings files and the header settings are
 * single shared objects, built at their first use.
 */
#include "fabrication/nc/nc_settings.h"

#include <numeric>
#include <sstream>

#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"

namespace {

const NcSettingsFiles_c& files() {
    static const NcSettingsFiles_c entries;  // ".ncfs"
    return entries;
}

// Changes value only when the stored alternative fits its type: text for a string, double for a
// double, int32_t for the rest, switches included. Otherwise value stays as it came in, so the
// defaults of the entry survive a setting of another type. There is no conversion between the
// number types: an int32_t isn't taken for a double.
template <class Value_t>
void take(const NcSettings_c& settings, const char* name, Value_t& value) {
    const NcSettings_c::Value_t stored = settings.Get(name);
    if constexpr (std::is_same_v<Value_t, std::string>) {
        if (const auto* text = std::get_if<std::string>(&stored)) value = *text;
    } else if constexpr (std::is_same_v<Value_t, double>) {
        if (const auto* number = std::get_if<double>(&stored)) value = *number;
    } else if (const auto* number = std::get_if<int32_t>(&stored)) {
        value = Value_t(*number);
    }
}

constexpr std::string_view slotLetters = " DCHI";

}  // namespace

// The numbers follow the order of the rows, from 1, so number n is at index n - 1. The default
// header settings count on that.
const std::array<ncHeaderLine_t, 24> ncHeaderLines = {{{1, "ORDER", "albl_Order_identification"},
                                                       {2, "DRAWING", "albl_Drawing_identification"},
                                                       {3, "PHASE", "albl_Phase_identification"},
                                                       {4, "PIECE", "albl_Piece_identification"},
                                                       {5, "MATERIAL", "albl_Steel_quality"},
                                                       {6, "QUANTITY", "albl_Quantity_of_pieces"},
                                                       {7, "PROFILE", "albl_Profile"},
                                                       {8, "CODE_PROFILE", "albl_Code_profile"},
                                                       {9, "PROFILE_LENGTH", "albl_Length__Saw_length"},
                                                       {10, "PROFILE_HEIGHT", "albl_Profile_height"},
                                                       {11, "FLANGE_WIDTH", "albl_Flange_width"},
                                                       {12, "FLANGE_THICKNESS", "albl_Flange_thickness"},
                                                       {13, "WEB_THICKNESS", "albl_Web_thickness"},
                                                       {14, "RADIUS", "albl_Radius"},
                                                       {15, "WEIGHT", "albl_Weight_by_meter"},
                                                       {16, "FINISH", "albl_Painting_surface_by_meter"},
                                                       {17, "WEB_START_CUT", "albl_Web_start_cut"},
                                                       {18, "WEB_END_CUT", "albl_Web_end_cut"},
                                                       {19, "FLANGE_START_CUT", "albl_Flange_start_cut"},
                                                       {20, "FLANGE_END_CUT", "albl_Flange_end_cut"},
                                                       {21, "TEXT_ONE", "albl_Text_info_one_on_piece"},
                                                       {22, "TEXT_TWO", "albl_Text_info_two_on_piece"},
                                                       {23, "TEXT_THREE", "albl_Text_info_three_on_piece"},
                                                       {24, "TEXT_FOUR", "albl_Text_info_four_on_piece"}}};

// Starts with every header line chosen, in table order: the values are the numbers 1 to 24 and not
// indexes from 0.
ncHeaderSettings_t::ncHeaderSettings_t() : lines(ncHeaderLines.size()) { std::iota(lines.begin(), lines.end(), 1); }
ncHeaderSettings_t& NcHeaderSettings() {
    static ncHeaderSettings_t settings;
    return settings;
}

// ---- Classification

std::vector<std::string> ncClassification_t::ToLines() const {
    // The blank in front separates the values, so they can be joined to the letter as they are:
    // 12000, 1000 and 500 give "S 12000 1000 500".
    const auto number = [](double value) { return tools::FormatText(" %.10g", value); };
    std::vector<std::string> lines{"S" + number(length) + number(height) + number(width)};
    if (!profiles.empty()) lines.push_back("P " + profiles);
    if (!holes.empty()) {
        // The count comes first because the parser needs it to know how many pairs to collect. Two
        // holes give one line such as "H 2 22 10 26 20", diameter before thickness.
        lines.push_back("H " + std::to_string(holes.size()));
        for (const auto& [diameter, thickness] : holes) lines.back() += number(diameter) + number(thickness);
    }
    // Value 0 and values beyond the letters write no line, and the parser then keeps its default.
    if (slots > 0 && slots < int(slotLetters.size())) lines.push_back(std::string("L ") + slotLetters[size_t(slots)]);
    // A negative value means that there is no limit to write; 0 is a value and is written.
    if (largestDrilled >= 0) lines.push_back("I" + number(largestDrilled));
    return lines;
}

// Lines may come in any order, and a later line of the same letter overwrites the earlier one,
// except for H, whose pairs add up. A value missing at the end of a line keeps its default.
ncClassification_t NcParseClassification(std::string_view text) {
    ncClassification_t found;
    std::istringstream file{std::string(text)};
    file.imbue(std::locale::classic());
    for (std::string line; std::getline(file, line);) {
        if (line.empty() || line[0] < 'F' || line[0] > 'S') continue;
        std::istringstream rest(line.substr(1));
        // A new stream takes the global locale, so each one needs this. With a decimal comma in
        // force, "22.5" would otherwise stop at 22.
        rest.imbue(std::locale::classic());
        switch (line[0]) {
            case 'S': rest >> found.length >> found.height >> found.width; break;
            case 'P': rest >> found.profiles; break;
            case 'L': {
                char letter = ' ';
                rest >> letter;
                const size_t code = slotLetters.find(letter);
                // An unknown letter counts as none, as does a missing one, since letter then is
                // still the blank at place 0.
                found.slots = code == slotLetters.npos ? 0 : int(code);
                break;
            }
            case 'I': rest >> found.largestDrilled; break;
            case 'H': {
                int count = 0;
                rest >> count;
                // With "H 2 22 10" and then "26 20", the second diameter fails at the end of the
                // first line, the next line is loaded and the pair becomes 26 and 20. A pair may
                // also be split between two lines. Lines taken here don't come back to the outer
                // loop, so the count has to match the pairs.
                for (double diameter = 0, thickness = 0; count > 0; --count) {  // the pairs may go on in the next lines
                    while (!(rest >> diameter) && std::getline(file, line)) {
                        // The failed read leaves its error state on the stream; without clearing
                        // it, reads from the new line would fail too.
                        rest.clear();
                        rest.str(line);
                    }
                    while (rest && !(rest >> thickness) && std::getline(file, line)) {
                        rest.clear();
                        rest.str(line);
                    }
                    // The text ended before the pair was complete: a lone diameter is dropped, and
                    // the pairs found so far stay.
                    if (!rest) break;
                    found.holes.emplace_back(diameter, thickness);
                }
                break;
            }
            default: break;
        }
    }
    return found;
}

// On false the classification is untouched. A file that loads but has no rules replaces it with
// the defaults.
bool NcReadClassificationFile(const std::string& path, ncClassification_t& classification) {
    const std::optional<std::string> text = tools::LoadFile(path);
    if (text) classification = NcParseClassification(*text);
    return text.has_value();
}

// ---- Entries

std::vector<std::string> NcListFileSettings() { return files().List(); }
bool NcDeleteFileSettings(const std::string& name) { return files().Delete(name); }

// On false the entry is untouched. The name must not be the entry's own string, because the reset
// below would empty it before it is copied.
bool NcReadFileSettings(const std::string& name, ncFileSettings_t& entry) {
    NcSettings_c stored;
    if (!files().Read(name, stored)) return false;
    // Settings that the file lacks must end up as defaults and not as leftovers of an entry read
    // before.
    entry = {};
    entry.name = name;
    entry.path = stored.GetPath();
    take(stored, "FileLocationField", entry.outputFolder);
    take(stored, "File_Extension", entry.fileExtension);
    take(stored, "Include_Revision_CheckButton", entry.includeRevision);
    take(stored, "DstvOptionMenu", entry.misListMode);
    take(stored, "PartListFilenameField", entry.misListFileName);
    take(stored, "PartListFileLocationField", entry.misListFolder);
    take(stored, "optionmenu_727", entry.cornerKind);
    take(stored, "CornerRadiusText", entry.cornerSize);
    take(stored, "text_9473", entry.flangeClearance);
    take(stored, "text_9551", entry.stamp.height);
    take(stored, "optMenuPositionAlongPart", entry.stamp.along);
    take(stored, "optMenuPositionInDepthOfPart", entry.stamp.depth);
    take(stored, "optionmenu_18631", entry.stamp.letterCase);
    for (const std::string& line : stored.Lines("tableSelectedHardStampElement")) {
        // Splits at the first blank only, so "1 Lot A" gives kind 1 and text "Lot A". Without a
        // blank the whole line is the kind and the text is empty; a line that doesn't start with
        // an integer is left out.
        const size_t blank = std::min(line.find(' '), line.size());
        if (const std::optional<int> kind = tools::ReadInteger(line.substr(0, blank)))
            entry.stamp.elements.push_back({*kind, blank < line.size() ? line.substr(blank + 1) : ""});
    }
    std::string rules;
    // The line ends must be put back, as the parser tells the rules apart by the first letter of a
    // line.
    for (const std::string& line : stored.GetRules()) rules += line + '\n';
    entry.classification = NcParseClassification(rules);
    return true;
}

// The entry isn't const because its path is filled in, and that only after the file was written;
// on false it stays as it was.
bool NcWriteFileSettings(ncFileSettings_t& entry) {
    NcSettings_c stored;
    if (!files().Read(entry.name, stored)) stored = {};  // keeps what this program doesn't know
    stored.Set("FileLocationField", entry.outputFolder);
    stored.Set("File_Extension", entry.fileExtension);
    // Switches and choices go in as int32_t, the only alternative that take() accepts for them.
    stored.Set("Include_Revision_CheckButton", int32_t(entry.includeRevision));
    stored.Set("DstvOptionMenu", int32_t(entry.misListMode));
    stored.Set("PartListFilenameField", entry.misListFileName);
    stored.Set("PartListFileLocationField", entry.misListFolder);
    stored.Set("optionmenu_727", int32_t(entry.cornerKind));
    stored.Set("CornerRadiusText", entry.cornerSize);
    stored.Set("text_9473", entry.flangeClearance);
    stored.Set("text_9551", entry.stamp.height);
    stored.Set("optMenuPositionAlongPart", int32_t(entry.stamp.along));
    stored.Set("optMenuPositionInDepthOfPart", int32_t(entry.stamp.depth));
    stored.Set("optionmenu_18631", int32_t(entry.stamp.letterCase));
    std::vector<std::string> elements;
    for (const auto& [kind, text] : entry.stamp.elements) elements.push_back(std::to_string(kind) + " " + text);
    stored.SetLines("tableSelectedHardStampElement", elements);
    stored.SetRules(entry.classification.ToLines());
    if (!files().Write(entry.name, stored)) return false;
    entry.path = stored.GetPath();
    return true;
}

// Empty folders, path and name leave the record's own values, such as "." for the list folder. The
// file extension and the list's file name are copied even when empty.
void ncFileSettings_t::ToRecord(ncRunRecord_t& record) const {
    record.cornerKind = cornerKind;
    record.misListMode = misListMode;
    record.stamp = stamp;
    // The mode isn't stored but derived from the stamp elements, so the two can't disagree.
    record.hardStampMode = stamp.Mode();
    record.cornerSize = cornerSize;
    record.includeRevision = includeRevision;
    record.fileExtension = fileExtension;
    record.misListFileName = misListFileName;
    if (!misListFolder.empty()) record.misListFolder = misListFolder;
    if (!path.empty()) record.classificationFile = path;
    if (!name.empty()) record.settingsName = name;
    if (!outputFolder.empty()) record.outputFolder = outputFolder;
    // A record may be filled more than once; without this the codes would pile up.
    record.profileCodes.clear();
    for (const char* code : {"I", "L", "U", "B", "RU", "RO", "M", "T", "C", "SO"})
        if (classification.profiles.empty() || classification.profiles.find(code[0]) != std::string::npos)
            record.profileCodes.push_back(code);
    // Values up to 0.01 or above 1000 count as no clearance: 0.01 becomes 0, 1000 stays and 1000.5
    // becomes 0.
    record.flangeClearance = flangeClearance > 0.01 && flangeClearance <= 1000 ? flangeClearance : 0;
}
