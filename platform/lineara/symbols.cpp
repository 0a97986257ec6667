/*
 * Reads symbol libraries from JSON and hands their symbols to DefineSymbol, so that drawing one
 * passes just a definition number. dxg_setsymbollibrary finds and loads a library on first use and
 * makes it the current one; dxg_existsymbol and dxg_symbol look there. The loaded libraries and
 * the current name are shared by all callers.
 */
#include "lineara/symbols.h"

#include <fstream>
#include <nlohmann/json.hpp>
#include <unordered_map>

#include "fundora/json.h"
#include "lineara/drawing.h"
#include "lineara/explode.h"
#include "lineara/primitives.h"
#include "os/environment.h"
#include "os/path.h"

namespace lineara {

namespace {

struct Command_s {
    const char* name;
    SymbolRecord_s::Kind kind;
    // How many numbers have to follow the name in the file.
    size_t numbers;
};
constexpr Command_s commands[] = {{"move", SymbolRecord_s::Move, 2}, {"line", SymbolRecord_s::Line, 2},
                                  {"arc", SymbolRecord_s::Arc, 3},   {"circle", SymbolRecord_s::Circle, 1},
                                  {"text", SymbolRecord_s::Text, 3}, {"color", SymbolRecord_s::Colour, 1}};

// at() throws for a missing element and the conversion for a wrong type, so a record is complete
// or the whole load fails. Elements beyond those needed are ignored.
SymbolRecord_s read(const nlohmann::json& json) {  // throws for what is none
    const std::string name = json.at(0);
    // Not in the table, as its numbers come in one array of any length.
    if (name == "fill") return {SymbolRecord_s::Fill, json.at(1).get<std::vector<double>>(), ""};
    for (const Command_s& command : commands) {
        if (name != command.name) continue;
        SymbolRecord_s record{command.kind, {}, ""};
        for (size_t i = 1; i <= command.numbers; ++i) record.values.push_back(json.at(i));
        if (command.kind == SymbolRecord_s::Text) record.text = json.at(4);
        return record;
    }
    throw std::runtime_error("unknown symbol command " + name);
}

// The libraries in use, with the definitions of their symbols.
using Library_t = std::unordered_map<int, int>;
// By the name fileName() makes; each library maps a symbol number to the answer of DefineSymbol.
std::unordered_map<std::string, Library_t>& libraries() {
    static std::unordered_map<std::string, Library_t> all;
    return all;
}
std::string currentLibrary;  // its file name

// Gives "a" and "a.sym" the same key, so that a library is not loaded twice under both.
std::string fileName(const char* name) {
    const std::string file = os::NativePath(name ? name : "");
    return file.ends_with(".sym") ? file : file + ".sym";
}

std::string findFile(const std::string& name) {
    // A name with a folder is tried as it stands; failing that, its last part is looked for along
    // the search path.
    if (name.find('/') != std::string::npos)
        if (const auto found = os::FindPath(name)) return *found;
    const std::string folders = os::GetEnv("GRK_SYMBOLPATH"), file = name.substr(name.rfind('/') + 1);
    for (size_t start = 0; start <= folders.size();) {
        // Behind the last folder there is no semicolon, and min turns the failed search into the
        // length. For "a;b" the folders start at 0 and 2, and the next start, 4, is past the
        // length and ends the loop.
        const size_t end = std::min(folders.find(';', start), folders.size());
        if (const auto found = os::FindPath(folders.substr(start, end - start) + "/" + file)) return *found;
        start = end + 1;
    }
    return "";
}

}  // namespace

bool SymbolLibrary_c::Load(const std::string& path) {
    try {
        // Filled aside, because an exception may come halfway through the records.
        std::map<int, std::vector<SymbolRecord_s>> loaded;
        const nlohmann::json json = tools::ReadJson(path);
        for (const auto& [number, records] : json.at("symbols").items())
            for (std::vector<SymbolRecord_s>& symbol = loaded[std::stoi(number)]; const auto& record : records)
                symbol.push_back(read(record));
        symbols = std::move(loaded);
        return true;
    } catch (const std::exception&) {  // a file from outside
        return false;
    }
}

const std::vector<SymbolRecord_s>* SymbolLibrary_c::Symbol(int number) const {
    const auto found = symbols.find(number);
    return found == symbols.end() ? nullptr : &found->second;
}

}  // namespace lineara

using namespace lineara;

int dxg_setsymbollibrary(const char* name) {
    const std::string file = fileName(name);
    if (!libraries().contains(file)) {
        SymbolLibrary_c library;
        // A failed load returns before anything is stored, so the library set before stays
        // current.
        if (!library.Load(findFile(file))) return 1;
        Library_t& definitions = libraries()[file];
        // Symbols numbered outside 0 to 255 may be in the file but are not defined.
        for (int number = 0; number < 256; ++number)
            if (const auto* symbol = library.Symbol(number)) definitions[number] = DefineSymbol(*symbol);
    }
    currentLibrary = file;
    return 0;
}

int dxg_unsetsymbollibrary(const char* name) { return libraries().erase(fileName(name)) ? 0 : 1; }

int dxg_existsymbol(int number) {
    if (currentLibrary.empty() || dxg_setsymbollibrary(currentLibrary.c_str()) != 0) return 0;  // reads it again after an unset
    return libraries()[currentLibrary].contains(number);
}

int dxg_symbol(int number, double x, double y, int mode, double height, double width, double angle, double slant) {
    if (!dxg_existsymbol(number)) return -1;
    // dxg_existsymbol has just made sure of the entry, so [] adds none.
    const int definition = libraries()[currentLibrary][number];
    // Mode 1 passes the size on as given; otherwise it is converted to units of the group, height
    // 10 at scale 2 becoming 5.
    const Point_s scale = mode == 1 ? Point_s{1, 1} : GroupScale();
    return Draw(Kind_e::Symbol, Pen().look,
                {{x, y}, {double(definition), double(mode == 1)}, {width / scale.x, height / scale.y}, {angle, slant}}, 1);
}
