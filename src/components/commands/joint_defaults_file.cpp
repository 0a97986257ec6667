#include "components/commands/joint_defaults_file.h"

#include <charconv>
#include <cmath>
#include <cstdio>
#include <fstream>

#include "base/options/opt_options.h"
#include "components/commands/environment_queries.h"
#include "fundora/directory.h"

using namespace component;

namespace {

constexpr const char* fileName = "joints.def";
constexpr std::string_view blanks = " \t\r\n\f\v";
constexpr size_t longestLine = 510;  // without its end
constexpr double inch = 25.4;

// Where the items of a line go, in their order.
enum Kind_e { Length, RoundedLength, Plain, Integer, Word, NeverSet };
struct Item_s {
    size_t offset;
    Kind_e kind = Length;
    size_t size = 0;  // of a word
};
using Layout_t = std::vector<Item_s>;

Layout_t numbersInRow(size_t count, std::initializer_list<size_t> plainItems) {
    Layout_t layout{{32, RoundedLength}};
    while (layout.size() < count) layout.push_back({32 + 8 * layout.size()});
    for (const size_t item : plainItems) layout[item - 1].kind = Plain;
    return layout;
}

// clang-format off
const Layout_t gussetDim = numbersInRow(24, {6, 7}), diagDim = numbersInRow(14, {11});
const Layout_t generalDim = {{32, RoundedLength}, {40}, {48}, {56}, {64, Word, 80}, {144}, {152}, {160}, {168}, {176}, {184}, {192}, {200},
                             {208}, {216}, {224}, {232}, {240, Word, 80}, {320}, {328}, {344, Plain}, {336, Plain}, {352}, {360}};
const Layout_t angleClipBoltPart = {{32, RoundedLength}, {40, Word, 40}, {120, Plain}, {128}, {136}, {152, Plain}, {160}, {168}, {144},
                                    {176, NeverSet}};
const Layout_t gussetBoltPart = {{32, RoundedLength}, {60, Word, 40}, {120}, {128, Plain}, {136}, {144}, {160, Plain}, {168}, {176}, {184},
                                 {152, NeverSet}, {192, NeverSet}};
const Layout_t diagBoltPart = {{32, RoundedLength}, {60, Word, 40}, {120}, {128, Plain}, {136}, {144}, {160, Plain}, {168}, {176},
                               {184, NeverSet}, {152, NeverSet}, {192, NeverSet}};
const Layout_t plateBoltPart = {{32, RoundedLength}, {80}, {88, Plain}, {96}, {104}, {120, Plain}, {128}, {136}, {112}, {144, NeverSet}};
const Layout_t boltHeight = {{30, Word, 34}, {64}, {72, RoundedLength}, {80, Plain}};
const Layout_t profileBoltDim = {{30, Word, 34}, {64}, {72}, {80}, {88}};
const Layout_t prefixName = {{30, Word, 30}, {60, Word, 20}, {80, Word, 12}, {92, Integer}};
// clang-format on

void skipBlanks(std::string_view& text) { text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size())); }

std::string_view takeWord(std::string_view& text) {
    skipBlanks(text);
    const std::string_view word = text.substr(0, text.find_first_of(blanks));
    text.remove_prefix(word.size());
    return word;
}

template <class T>
std::optional<T> takeNumber(std::string_view& text) {
    skipBlanks(text);
    if (text.starts_with('+')) text.remove_prefix(1);
    T number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || !(std::abs(double(number)) < 1e11)) return std::nullopt;
    text.remove_prefix(end - text.data());
    return number;
}

std::ifstream openFile() {
    const auto option = [](const char* name) { return std::string(optOptions_c::Get().GetString(name)); };
    for (const std::string& folders : {db_get_project_directory_name(), option("QZ_PROJECT"), option("QZ_FIRM"), option("QZ_SYSTEM")})
        if (const std::string path = folders.empty() ? "" : tools::LocateFile(folders, fileName); !path.empty()) return std::ifstream(path);
    return {};
}

bool joint_default_read_line(std::string& line, std::istream& file) {  // the next that is neither empty nor a comment
    while (std::getline(file, line)) {
        if (line.ends_with('\r')) line.pop_back();
        if (line.size() > longestLine) {
            std::printf("Max line length exceeded.\n");
            return false;
        }
        line.erase(0, line.find_first_not_of(blanks));
        if (!line.empty() && line.find('/') > 1) return true;
    }
    return false;
}

// What follows the key on each of its lines. None: there is no file.
std::optional<std::vector<std::string>> linesOf(std::string_view key) {
    std::ifstream file = openFile();
    if (!file.is_open()) {
        std::printf("Error opening joint default file %s\a\n", fileName);
        return std::nullopt;
    }
    std::vector<std::string> found;
    for (std::string line; joint_default_read_line(line, file);)
        if (std::string_view rest = line; takeWord(rest) == key) found.emplace_back(rest);
    return found;
}

double toMillimetres(double value, Kind_e kind, double unitFactor) {
    if (kind == Plain || value == UnsetDouble) return value;
    value *= unitFactor;
    if (kind != RoundedLength || !ucmd_imperial_unit_used()) return value;
    constexpr double sixteenth = inch / 16;
    return std::copysign(std::floor((std::abs(value) + 0.001) / sixteenth) * sixteenth, value);
}

template <class R>
R unsetRecord(const Layout_t& layout) {
    R record;
    for (const Item_s& item : layout)
        if (item.kind == Integer)
            record.Set(Int_t{item.offset}, UnsetInteger);
        else if (item.kind != Word)
            record.Set(Double_t{item.offset}, UnsetDouble);
    return record;
}

template <class R>
bool takeItem(std::string_view& text, const Item_s& item, double unitFactor, R& record) {
    if (item.kind == Word) {
        const std::string_view word = takeWord(text);
        record.Set(Text_t{item.offset, item.size}, word);
        return !word.empty();  // a long one is cut
    }
    if (item.kind == Integer) {
        const std::optional<int> number = takeNumber<int>(text);
        if (number) record.Set(Int_t{item.offset}, *number);
        return number.has_value();
    }
    const std::optional<double> number = item.kind == NeverSet ? std::nullopt : takeNumber<double>(text);
    if (number) record.Set(Double_t{item.offset}, toMillimetres(*number, item.kind, unitFactor));
    return number.has_value();
}

template <class R>
int convert(std::string_view key, std::string_view items, const Layout_t& layout, double unitFactor, R& record) {
    record.Set(record.key, key);
    size_t taken = 0;
    while (taken < layout.size() && takeItem(items, layout[taken], unitFactor, record)) ++taken;
    return int(taken) + 1;
}

template <class R>
int readFirst(std::string_view key, const Layout_t& layout, double unitFactor, R& record) {
    const auto lines = linesOf(key);
    return !lines ? -1 : lines->empty() ? 0 : convert(key, lines->front(), layout, unitFactor, record);
}

template <class R>
int readList(std::string_view key, const Layout_t& layout, double unitFactor, std::vector<R>& list) {
    const auto lines = linesOf(key);
    if (!lines) return -1;
    int taken = 0;
    for (const std::string& items : *lines) taken = convert(key, items, layout, unitFactor, list.emplace_back(unsetRecord<R>(layout)));
    return taken;
}

template <class R>
void loadList(std::string_view key, const Layout_t& layout, double unitFactor, std::vector<R>& list) {
    list.clear();
    if (readList(key, layout, unitFactor, list) <= 0) list.push_back(unsetRecord<R>(layout));
}

std::optional<int> readSwitch(std::string_view key, int withoutLine) {  // none: no file, or a line without its number
    const auto lines = linesOf(key);
    if (!lines) return std::nullopt;
    if (lines->empty()) return withoutLine;
    std::string_view items = lines->front();
    return takeNumber<int>(items);
}

bool joint_default_read_header(JointDefaults_s& image) {
    const std::optional<int> header = readSwitch("JOINTDEFAULT", image.header);
    image.header = header.value_or(0);
    return header.has_value();
}

void joint_default_read_use_prefix_name(JointDefaults_s& image) { image.usePrefixNames = readSwitch("USE_DEF_PREFIXNAME", 0).value_or(0); }

}  // namespace

JointDefaults_s& jointDefaults() {
    static JointDefaults_s image;
    return image;
}

void jointForgetDefaults() { jointDefaults() = {}; }

int joint_default_load(JointDefaults_s& image) {
    if (!joint_default_read_header(image)) return 0;
    if (ucmd_imperial_unit_used()) image.unitFactor = inch;
    const double factor = image.unitFactor;
    joint_default_read_gusset_dim("GUSSETDEFDIM", image.gussetDim, factor);
    loadList("GUSSETBOLTPART", gussetBoltPart, factor, image.gussetBoltParts);
    joint_default_read_diag_dim("DIAGDEFDIM", image.diagDim, factor);
    loadList("DIAGBOLTPART", diagBoltPart, factor, image.diagBoltParts);
    loadList("BOLTHEIGHT", boltHeight, factor, image.boltHeights);
    joint_default_read_general_dim("GENERAL", image.generalDim, factor);
    loadList("ENDPLBOLTPART", plateBoltPart, factor, image.endPlateBoltParts);
    loadList("SHEARPLBOLTPART", plateBoltPart, factor, image.shearPlateBoltParts);
    loadList("ANGLECLBOLTPART", angleClipBoltPart, factor, image.angleClipBoltParts);
    joint_default_read_use_prefix_name(image);
    image.prefixNames.clear();
    if (!joint_default_read_prefix_names("PREFIXNAME", image)) image.usePrefixNames = 0;
    loadList("PROFILEBOLTDIM", profileBoltDim, factor, image.profileBoltDims);
    return 1;
}

int joint_default_read_gusset_dim(std::string_view key, qz_gusset_dim_t& record, double unitFactor) {
    const double first = record.Get(record.numbers[0]);  // it is never unset
    record = unsetRecord<qz_gusset_dim_t>(gussetDim);
    record.Set(record.numbers[0], first);
    return readFirst(key, gussetDim, unitFactor, record);
}

int joint_default_read_diag_dim(std::string_view key, qz_diag_dim_t& record, double unitFactor) {
    record = unsetRecord<qz_diag_dim_t>(diagDim);
    return readFirst(key, diagDim, unitFactor, record);
}

int joint_default_read_general_dim(std::string_view key, qz_general_dim_t& record, double unitFactor) {
    record = unsetRecord<qz_general_dim_t>(generalDim);
    return readFirst(key, generalDim, unitFactor, record);
}

int joint_default_read_gusset_boltparts(std::string_view key, JointDefaults_s& image) {
    return readList(key, gussetBoltPart, image.unitFactor, image.gussetBoltParts);
}

int joint_default_read_diag_boltparts(std::string_view key, JointDefaults_s& image) {
    return readList(key, diagBoltPart, image.unitFactor, image.diagBoltParts);
}

int joint_default_read_bolt_heights(std::string_view key, JointDefaults_s& image) {
    return readList(key, boltHeight, image.unitFactor, image.boltHeights);
}

int joint_default_read_endplate_boltparts(std::string_view key, JointDefaults_s& image) {
    return readList(key, plateBoltPart, image.unitFactor, image.endPlateBoltParts);
}

int joint_default_read_shearplate_boltparts(std::string_view key, JointDefaults_s& image) {
    return readList(key, plateBoltPart, image.unitFactor, image.shearPlateBoltParts);
}

int joint_default_read_angleclip_boltparts(std::string_view key, JointDefaults_s& image) {
    return readList(key, angleClipBoltPart, image.unitFactor, image.angleClipBoltParts);
}

int joint_default_read_profile_bolt_dims(std::string_view key, JointDefaults_s& image) {
    return readList(key, profileBoltDim, image.unitFactor, image.profileBoltDims);
}

int joint_default_read_prefix_names(std::string_view key, JointDefaults_s& image) {
    std::vector<qz_prefix_name_t> read;
    readList(key, prefixName, image.unitFactor, read);
    if (std::ranges::all_of(read, [](const qz_prefix_name_t& entry) { return entry.Get(entry.start) == UnsetInteger; })) return 0;
    image.prefixNames.insert(image.prefixNames.end(), read.begin(), read.end());
    return 1;
}
