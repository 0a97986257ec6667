#include "shell/views/user_setup.h"

#include <algorithm>
#include <cstdlib>
#include <locale>
#include <sstream>
#include <string>
#include <type_traits>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "base/tools/tool_dstring.h"
#include "dialogs/controls/colour_chooser.h"
#include "dialogs/frame/selection_switches.h"
#include "dialogs/object/definitions/conflicts.h"
#include "dialogs/options/menu_switches.h"
#include "dialogs/options/preference_fields.h"
#include "drawings/editor/drawing_toolbars.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "model/operations/check_options.h"
#include "model/operations/view_commands.h"
#include "plana/drawings.h"
#include "shell/settings/appl_log.h"
#include "tables/memora.h"
#include "view/drawers/colour_by.h"
#include "view/snapping/snap_toolbar.h"
#include "view/table/view_map.h"

namespace {

class Line_c {  // what stands behind a keyword
public:
    explicit Line_c(const std::string& values) : values(values) {
        std::istringstream stream(values);
        for (std::string word; stream >> word;) words.push_back(word);
    }

    size_t Count() const { return words.size(); }
    int Int(size_t i = 0) const { return i < words.size() ? tool_atoi(words[i].c_str()) : 0; }
    double Double(size_t i) const { return i < words.size() ? tool_atof(words[i].c_str()) : 0; }
    bool IsNumber() const { return !words.empty() && words[0].find_first_of("0123456789") != std::string::npos; }
    const std::string& Text() const { return values; }
    std::string Quoted(int which) const {  // 'first'second' or 'first'
        size_t begin = values.find('\'');
        while (which-- > 0 && begin != std::string::npos) begin = values.find('\'', begin + 1);
        const size_t end = begin == std::string::npos ? begin : values.find('\'', begin + 1);
        return end == std::string::npos ? "" : values.substr(begin + 1, end - begin - 1);
    }

private:
    std::string values;
    std::vector<std::string> words;
};

enum Entry_e {      // a check mark of the menus
    NoEntry,        // the setting has functions of its own
    MenuSwitch,     //
    AppliedSwitch,  // works through more than its mark
    KitEntry,       //
};

struct Setting_s {  // one kind of line
    const char* keyword;
    std::string (*write)();  // what stands behind the keyword; empty: no line
    void (*read)(const Line_c&);
    Entry_e kind = NoEntry;
    const char* entry = nullptr;
};

template <auto Get>
std::string number() {
    return std::to_string(static_cast<int>(Get()));
}
template <auto Set>
void setNumber(const Line_c& line) {
    if (line.IsNumber()) Set(line.Int());
}

template <class Value>
std::string join(std::initializer_list<Value> values) {
    std::string text;
    for (const Value value : values) {
        text += text.empty() ? "" : " ";
        if constexpr (std::is_floating_point_v<Value>)
            text += tool_ftoa("%.3f", value);
        else
            text += std::to_string(value);
    }
    return text;
}

// Colours of objects

template <int Mode>
std::string colourMode() {
    return drGetColorByMode() == Mode ? "1" : "";
}
template <auto Set>
void setColourMode(const Line_c& line) {
    if (line.Int()) Set();
}

std::string writeDateColours() {
    int amount, unit, user, flags;
    std::string text;
    return drGetColorByDate(amount, unit, text, user, flags) ? join({amount, unit, user, flags}) + " '" + text + "'" : "";
}
void readDateColours(const Line_c& line) {
    if (line.Int()) drSetColorByDate(line.Int(), line.Int(1), line.Quoted(0).c_str(), line.Int(2), line.Int(3));
}

std::string writeAttributeColours() {
    std::string name, value;
    return drGetColorByUserAttribute(name, value) ? "'" + name + "'" + value + "'" : "";
}
void readAttributeColours(const Line_c& line) {
    if (std::ranges::count(line.Text(), '\'') > 1) drSetColorByUserAttribute(line.Quoted(0).c_str(), line.Quoted(1).c_str());
}

std::string writeOwnerColours() {
    int user, flags;
    return drGetColorByOwner(user, flags) ? join({user, flags}) : "";
}
void readOwnerColours(const Line_c& line) {
    if (line.Int()) drSetColorByOwner(line.Int(), line.Int(1));
}

std::string writeUtilityColours() {
    double t[4];
    return drGetColorByUtility(t) ? join({t[0], t[1], t[2], t[3]}) : "";
}
void readUtilityColours(const Line_c& line) {
    if (line.Count() >= 4) drSetColorByUtility({line.Double(0), line.Double(1), line.Double(2), line.Double(3)});
}

std::string writeCustomColours() {
    uint32_t colours[16];
    std::string text;
    if (diaGetCustomColours(colours))
        for (const uint32_t colour : colours) text += std::to_string(colour) + ' ';
    return text;
}
void readCustomColours(const Line_c& line) {
    uint32_t colours[16];
    for (size_t i = 0; i < std::size(colours); ++i) colours[i] = static_cast<uint32_t>(line.Int(i));
    diaSetCustomColours(colours);
}

// Others

int currentPhase() { return models().GetCurrentPhase(); }
void setPhase(int phase) {
    if (models().HasPhase(phase)) models().SetCurrentPhase(phase);
}

void setBell(int on) {
    diaSetMenuCheckValue("bell_enabled", on);
    msgSetBellEnabled(on);
}

std::string snapOverride() { return IsSnapModeActive() ? "1" : ""; }
void setSnaps(int switches) {
    diaSetSnapSettingsBits(switches);
    // The override's own line follows only where it was on. The panel for numeric snapping turns it on as well.
    if (!diaIsDialogDisplayed("numeric_snap_dialog")) SetSnapModeActive(0);
}

void showPours(int on) {
    diaSetMenuCheckValue("pours_and_pour_breaks", on);
    if (on) optOptions_c::Get().SetBool("QZ_ENABLE_POUR_MANAGEMENT", true);  // as when the user ticks it: else it stays without effect
    if (optOptions_c::Get().GetBool("QZ_ENABLE_POUR_MANAGEMENT")) ApplyCheckOption("pours_and_pour_breaks", 0, 0);
}

// In the order of the file. Shown reference models (REFE) follow ORTH, hidden attribute differences (ACNF) stand at the end.
const Setting_s settings[] = {
    {"PHAS", number<currentPhase>, setNumber<setPhase>},
    {"SELE", number<diaGetSelectionSwitchMask>, setNumber<diaSetSelectionSwitchMask>},
    {"SEL2", number<diaGetAnalysisSwitchMask>, setNumber<diaSetAnalysisSwitchMask>},
    {"PICK", number<diaGetSnapSettingsBits>, setNumber<setSnaps>},
    {"DIMA", number<diaGetDirectModificationSwitch>, setNumber<diaSetDirectModificationSwitch>},
    {"CBOB", colourMode<0>, setColourMode<drSetColorModeCBOB>},
    {"CBCL", colourMode<2>, setColourMode<drSetColorByClass>},
    {"CBUA", writeAttributeColours, readAttributeColours},
    {"CBPH", colourMode<1>, setColourMode<drSetColorModeCBPH>},
    {"CBLT", colourMode<3>, setColourMode<drSetColorModeCBLT>},
    {"CBDT", writeDateColours, readDateColours},
    {"CBOW", writeOwnerColours, readOwnerColours},
    {"CBAT", colourMode<7>, setColourMode<drSetColorModeCBAT>},
    {"CBUT", writeUtilityColours, readUtilityColours},
    {"SSEL", nullptr, nullptr, MenuSwitch, "smart_select"},
    {"DRAG", nullptr, nullptr, MenuSwitch, "enable_drag"},
    {"VROT", nullptr, nullptr, MenuSwitch, "disable_view_rotation"},
    {"TOLE", snapOverride, setNumber<SetSnapModeActive>},
    {"MPAN", nullptr, nullptr, MenuSwitch, "middle_button_pan"},
    {"XMOU", nullptr, nullptr, MenuSwitch, "Bramixmouse"},
    {"BEEP", nullptr, setNumber<setBell>, MenuSwitch, "bell_enabled"},
    {"ROHI", nullptr, nullptr, AppliedSwitch, "rollover_highlight"},
    {"POSE", nullptr, nullptr, AppliedSwitch, "popup_select"},
    {"AROT", nullptr, nullptr, MenuSwitch, "basic_view_auto_rotate"},
    {"RCET", nullptr, nullptr, AppliedSwitch, "auto_rotation_center"},
    {"ZCEN", nullptr, nullptr, MenuSwitch, "zoom_centered"},
    {"ADOS", nullptr, nullptr, KitEntry, "ad_optimise_sls"},
    {"ORTH", nullptr, nullptr, KitEntry, "ortho_pick"},
    {"CSEL", nullptr, nullptr, AppliedSwitch, "crossing_selection"},
    {"PAPB", nullptr, setNumber<showPours>, MenuSwitch, "pours_and_pour_breaks"},
    {"CC16", writeCustomColours, readCustomColours},
};

std::string valuesOf(const Setting_s& setting) {
    if (setting.write) return setting.write();
    int value = 0;
    const bool isKnown = setting.kind == KitEntry ? kit_dam_getcheckvalue(setting.entry, &value) == FNK_ERROR_OK
                                                  : diaGetMenuCheckValue(setting.entry, &value);
    return isKnown ? std::to_string(value) : "";
}

std::string modelSwitches;  // as they stood when a drawing was opened

std::string valuesIn(const std::string& lines, const std::string& keyword) {  // each line after its line end
    const size_t at = lines.find('\n' + keyword + ' ');
    if (at == std::string::npos) return "";
    const size_t begin = at + keyword.size() + 2;
    return lines.substr(begin, lines.find('\n', begin) - begin);
}

void apply(const Setting_s& setting, const Line_c& line) {
    if (setting.read) return setting.read(line);
    if (!line.IsNumber()) return;
    if (setting.kind == KitEntry)
        kit_dam_setcheckvalue(setting.entry, line.Int());
    else
        diaSetMenuCheckValue(setting.entry, line.Int());
    if (setting.kind == AppliedSwitch) ApplyCheckOption(setting.entry, 0, 0);
}

std::string userFile() {
    return applJoinPath(db_get_project_directory_name(), (std::string("qz_user.") + applGetUserName()).substr(0, 255));
}

ToolFilePtr openForReading() {
    if (ToolFilePtr file = tool_open(userFile(), "r")) return file;
    if (ToolFilePtr file = tool_open(applJoinPath(db_get_project_directory_name(), "qz_user.default"), "r")) return file;
    const std::string shared = drawings::Drawings_i::Get()->FindAttributeFile("qz_user.default", "attributes", "r");
    return shared.empty() ? nullptr : tool_open(shared, "r");
}

void readView(const std::string& value, std::vector<int>& views) {  // by number, or by GUID in models that several people share
    char* end = nullptr;
    const long number = std::strtol(value.c_str(), &end, 0);
    if (end != value.c_str() && !*end)
        views.push_back(static_cast<int>(number));
    else if (const int id = models().GetObjectByGuid(value))
        views.push_back(id);
}

void readReference(const std::string& values) {  // a reference model by its number or name, and whether it is shown
    const size_t blank = values.rfind(' ');
    if (blank == std::string::npos) return;
    const std::string name = values.substr(0, blank);
    int id = tool_atoi(name.c_str());
    if (!id) id = models().FindSetupName(name);
    if (id) models().AddSetupReference(id, tool_atoi(values.c_str() + blank + 1));
}

}  // namespace

bool applUseUserDefaults() {
    static const bool isUsed = !optOptions_c::Get().GetBool("QZ_NO_USER_DEFAULTS");
    return isUsed;
}

bool applHasViewSetup() { return openForReading() != nullptr; }

void applRememberModelSwitches() {
    if (grdrIsDrawingUI()) return;  // from one drawing to the next
    modelSwitches.clear();
    for (const Setting_s& setting : settings)
        if (const std::string values = valuesOf(setting); !values.empty())
            modelSwitches += std::string("\n") + setting.keyword + ' ' + values;
}

void applWriteViewSetup() {
    std::ostringstream out;
    out.imbue(std::locale::classic());
    for (int view = 1; view <= 9; ++view) {
        const auto entry = applViewMap().find(view);
        if (entry == applViewMap().end() || !entry->second.row) continue;
        const int row = entry->second.row;
        out << "VIEW " << (dbv::ModelSharingInterface_c::IsRuntimeIdsEnabled() ? models().GetGuidText(row) : std::to_string(row)) << '\n';
    }
    if (applUseUserDefaults()) {
        const bool isDrawing = drawings::Drawings_i::Get()->GetEditorMode() ==
                               drawings::EDITOR_DRAWING;  // which has switches of its own: those of the model stay
        for (const Setting_s& setting : settings) {
            if (const std::string values = isDrawing ? valuesIn(modelSwitches, setting.keyword) : valuesOf(setting); !values.empty())
                out << setting.keyword << ' ' << values << '\n';
            if (setting.keyword == std::string_view("ORTH")) models().WriteUserSetup(out);
        }
        for (const std::string& difference : diaGetHiddenAttributeDifferences()) out << "ACNF " << difference << '\n';
    }
    tools::SaveFile(userFile(), out.str());
}

int applReadViewSetup(std::vector<int>* views) {
    diaClearCustomColours();
    std::vector<std::string> differences;
    if (const ToolFilePtr file = openForReading()) {
        const bool isDrawing = drawings::Drawings_i::Get()->GetEditorMode() == drawings::EDITOR_DRAWING;
        bool hasPours = false;
        for (std::string text; tool_read_line(file.get(), text, 4);) {
            const size_t blank = std::min(text.find(' '), text.size());
            const std::string keyword = text.substr(0, std::min<size_t>(blank, 4));
            const std::string values = blank < text.size() ? text.substr(blank + 1) : "";
            if (keyword == "VIEW") {
                if (views) readView(values, *views);
            } else if (!applUseUserDefaults()) {
                continue;
            } else if (keyword == "REFE") {
                readReference(values);
            } else if (isDrawing) {
                continue;
            } else if (keyword == "ACNF") {
                differences.push_back(values);
            } else if (const auto setting = std::ranges::find(settings, keyword, &Setting_s::keyword); setting != std::end(settings)) {
                apply(*setting, Line_c(values));
                hasPours |= keyword == "PAPB";
            }
        }
        if (!hasPours && !isDrawing && applUseUserDefaults()) showPours(optOptions_c::Get().GetBool("QZ_ENABLE_POUR_MANAGEMENT"));
    }
    diaSetHiddenAttributeDifferences(differences);
    return 0;
}

void applApplyColorLine(const std::string& line) {
    if (line.starts_with("CC16 ")) readCustomColours(Line_c(line.substr(5)));
}
