#pragma once

// The language of drawing wizards: which drawings to make of the objects selected in the model. A script is a row of statements:
//
//     /* Columns, with larger marks */
//     set_drawing_type(single)
//     set_filter("Columns")
//     set_drawing_attributes("standard", "Sheet 2")   a drawing of each
//     create_drawings(columns)
//
// Also set_template_drawing("model" : "W [P1]"), set_cloning_option("Texts" : "Ignore"), set_classifier(Part, "filter", "settings"),
// enable_default_classifiers() and disable_default_classifiers(). Blanks outside quotes don't count; "" in quotes is a quote.

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "plana/creation.h"

class ToolFile_c;

struct dia_auto_drawings_t {  // how a run is told about
    enum Create_e { NO_LOG, NEW_LOG, APPEND };
    enum Display_e { HIDDEN, LISTED, OPENED };  // in our list of lines, or with the program for such files
    int32_t create_log = NEW_LOG, display_log = HIDDEN;
    char log_file_name[256] = "wizard.log";  // in the model's folder
};

class WizardLog_c {
public:
    explicit WizardLog_c(const dia_auto_drawings_t&);  // begins it, unless there is to be none
    ~WizardLog_c();
    WizardLog_c(const WizardLog_c&) = delete;
    WizardLog_c& operator=(const WizardLog_c&) = delete;
    void Write(const char* format, ...) __attribute__((format(printf, 2, 3)));

private:
    ToolFile_c* file = nullptr;
};
std::string WizardLogPath(const dia_auto_drawings_t&);

enum WizardType_e {
    WIZARD_NONE,
    WIZARD_ASSEMBLY,
    WIZARD_SINGLE,
    WIZARD_MULTI_ASSEMBLY,
    WIZARD_MULTI_SINGLE,
    WIZARD_MULTI_ASSEMBLY_LAYOUT,
    WIZARD_MULTI_SINGLE_LAYOUT,
    WIZARD_CAST_UNIT
};

struct WizardToken_s {
    std::string text;
    char delimiter = 0;  // that ended it: one of ,(){}: or, behind quotes, whatever stands there
};
class WizardReader_c {
public:
    WizardReader_c(std::string_view script, WizardLog_c& log) : script(script), log(log) {}
    bool WizardReadToken(WizardToken_s&);       // false: nothing is left, or it can't be read
    bool IsBroken() const { return isBroken; }  // the latter. The log says why

private:
    bool Next(char&);
    bool Break(const std::string& message);

    std::string_view script;
    WizardLog_c& log;
    size_t at = 0;
    bool isBroken = false;
};

// One pass over the script. The first only checks it, and counts its statements; the second makes drawings. Cancelled, or at a statement
// that fails, it ends there, and keeps the drawings that are made.
struct WizardPass_s {
    bool isCheck = true;
    int statements = 0;  // in all
    int made = 0;        // drawings
};
bool DrawingWizardDispatch(std::string_view script, WizardLog_c&, WizardPass_s&);
