// The calculator: a dialog that evaluates expressions, with variables of the user's and a list of errors.

#include <algorithm>
#include <memory>
#include <string>

#include "base/expressions/equation.h"
#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/replace_question.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "os/text.h"

namespace {

constexpr char dialog[] = "Calculator", saveTitle[] = "Save equation text";
constexpr int longestText = 1023;
constexpr int deepestVariable = 20;  // one that refers to itself ends here

struct Error_s {
    int code = 0;
    DString_c text;
} lastError;

int depth = 0;

// Fields --------------------------------------------------------------------------------------------------------------------------------

bool readText(const std::string& field, std::string& text) {
    const int size = kit_dad_existfield(field.c_str()) ? dad_getfieldsize(field.c_str()) : 0;
    if (size <= static_cast<int>(sizeof(double))) return false;  // none, or a number
    std::string buffer(size, '\0');
    if (kit_dad_getfieldvalue(field.c_str(), buffer.data())) return false;
    text = buffer.c_str();
    return true;
}

int readNumber(const char* field, int standard) {
    int32_t value = standard;
    return kit_dad_getfieldvalue(field, &value) ? standard : value;
}

void writeText(const char* field, std::string_view text) { kit_dad_setfieldvalue(field, tools::CutUtf8(text, longestText).c_str()); }

// Evaluating ----------------------------------------------------------------------------------------------------------------------------

std::string messageOf(int code, const std::string& text) {
    switch (code) {
        case 0: return {};
        case EQ_ERROR_MEMORY: return "Memory allocation failed: " + text;
        case EQ_ERROR_DIVIDE_BY_ZERO: return "Divide by zero: '" + text + "'";
        case EQ_ERROR_UNKNOWN_VARIABLE: return "Unknown variable: '" + text + "'";
        case EQ_ERROR_UNKNOWN_FUNCTION: return "Unknown function: '" + text + "'";
        case EQ_ERROR_ARGUMENT_COUNT: return "Wrong number of arguments: '" + text + "'";
        case EQ_ERROR_SYNTAX: return "Syntax error: " + text;
        default: return "Unknown error: " + std::to_string(code) + " '" + text + "'";
    }
}

void reportError(int code, const DString_c& text) {
    kit_dad_setcurrentdialog(dialog);
    if (code != 0) dad_textadd("MessageScroll", (messageOf(code, text.String()) + "\n").c_str());
    lastError = {code, text};
}

bool resolveVariable(toolTypedValue_c* result, const DString_c& name, intptr_t, int* code, DString_c* errorText);

struct Evaluator_s {
    eqFunctionStore_ci functions;
    eqConstantStore_ci constants;
    eqEquationInfo_ci info{reportError, resolveVariable, &functions, &constants};
    std::unique_ptr<eqEquationFactory_c> equations = eqCreateFactory(10);

    Evaluator_s() {
        for (const char* name : {"ver", "version"}) constants.AddConstant(name, "1.0 Alpha 2");
    }
};

void evaluate(const std::string& text, toolTypedValue_c* result) {
    static Evaluator_s evaluator;
    eqEquation_c* equation = evaluator.equations->GetEquation(text, &evaluator.info);
    if (lastError.code == 0) equation->Evaluate(result);
    evaluator.equations->ReleaseEquation(equation);
}

// Variables are the named rows of the dialog, and its other fields by their own names. Their values are expressions too.
bool resolveVariable(toolTypedValue_c* result, const DString_c& name, intptr_t, int* code, DString_c* errorText) {
    if (++depth >= deepestVariable) {
        *code = EQ_ERROR_RECURSION;
        *errorText = "Too deep recursion";
    } else {
        std::string text, value;
        bool isFound = false;
        for (int i = 1; i <= 8 && !isFound; ++i)
            isFound = readText("Name_" + std::to_string(i), text) && text == name.String() && readText("Value_" + std::to_string(i), value);
        if (isFound || readText(name.String(), value))
            evaluate(value, result);
        else
            *code = EQ_ERROR_UNKNOWN_VARIABLE;
    }
    --depth;
    return true;
}

std::string binary(int value, int digits) {
    if (value < 0) value += 2147483647;
    std::string text;
    for (; value != 0; value /= 2) text.insert(text.begin(), value % 2 ? '1' : '0');
    if (static_cast<int>(text.size()) < digits) text.insert(0, digits - text.size(), '0');
    return text;
}

std::string shownNumber(toolTypedValue_c value) {
    const int minimum = std::clamp(readNumber("output_n_decimals_min", 4), 0, 32);
    const int maximum = std::clamp(readNumber("output_n_decimals_max", 4), 0, 32);
    const int angle = readNumber("angle_type_radio", 0);
    if (angle != 1) value = tool_rad_to_deg(value.AsDouble());
    if (angle == 2) value = tool_deg_to_grad(value.AsDouble());
    switch (readNumber("display_type_radio", 0)) {
        case 1: return tools::FormatText("0x%.*X", minimum, value.AsInt());
        case 2: return tools::FormatText("0%.*o", minimum, value.AsInt());
        case 3: return binary(value.AsInt(), minimum);
        default: return value.AsString(minimum, maximum).String();
    }
}

void calculate() {
    std::string text;
    reportError(0, "");
    if (!readText("EQ", text)) return;
    toolTypedValue_c result(0.0);
    evaluate(text, &result);
    const auto [code, about] = lastError;
    if (code == 0)
        writeText("RESULT", result.GetType() == toolTypedValue_c::String
                                ? '"' + tools::CutUtf8(result.AsString().String(), longestText - 2) + '"'
                                : shownNumber(result));
    else
        writeText("RESULT", code == EQ_ERROR_RECURSION ? "Unknown Error" : messageOf(code, about.String()));
}

// What is kept between sessions ---------------------------------------------------------------------------------------------------------

template <class Visit>
void forEachText(Visit visit) {  // field and standard value
    for (int i = 1; i <= 8; ++i) {
        visit("Name_" + std::to_string(i), "");
        visit("Value_" + std::to_string(i), "");
    }
    for (char c = 'A'; c <= 'H'; ++c) visit(std::string(1, c), "");
    visit("EQ", "\"Numbrix \" + version +\n\"\\n (EQL \" + string(EQLVersion,2) + \")\"");
}

struct Choice_s {
    const char* field;
    int32_t standard;
};
constexpr Choice_s choices[] = {
    {"output_n_decimals_min", 1}, {"output_n_decimals_max", 12}, {"angle_type_radio", 1}, {"display_type_radio", 0}};

std::string lastFolder() {
    const char* folder = nullptr;
    kit_das_getregistryvalue("Values", "LastDir", 4, &folder, ".");
    return folder ? folder : ".";
}

void keepFolder(const std::string& path) { kit_das_setregistryvalue("Values", "LastDir", 4, tool_get_dir_from_filename(path).c_str()); }

int loadText(const char* path) {
    const auto bytes = tools::LoadFile(path);
    if (!bytes) return 0;
    std::string text = os::ReadAsUtf8(*bytes, os::AnsiCodePage());
    std::erase(text, '\r');
    if (!text.empty() && !text.ends_with('\n')) text += '\n';
    kit_dad_setcurrentdialog(dialog);
    writeText("EQ", text);
    keepFolder(path);
    calculate();
    return 0;
}

int saveText(const char* chosen) {
    std::string path = chosen, text;
    if (tools::GetFileName(path).find('.') == std::string::npos) path += ".txt";
    if (!diaMayReplaceFile(path, saveTitle)) return 0;
    kit_dad_setcurrentdialog(dialog);
    if (!readText("EQ", text)) return 0;
    if (tools::SaveFile(path, text))
        keepFolder(path);
    else
        dad_textadd("MessageScroll", ("Cannot write " + path + "\n").c_str());
    return 0;
}

}  // namespace

int calc_calculate_eq_cb() {
    calculate();
    return 0;
}

DA_CALLBACK(calc_calculate_eq_cb);
DA_CALLBACK_AS(calc_calculate_eq_activ_cb, calc_calculate_eq_cb);
DA_CALLBACK_AS(calc_display_type_change_cb, calc_calculate_eq_cb);

// Puts a text in the place of what is selected. While the selection stays, the next one goes behind it.
int calc_add_variable_cb(const char*, const char*, const char* added) {
    static int first = -1, last = -1, inserted = 0;
    std::string text;
    int from = 0, to = 0;
    if (added && readText("EQ", text) && !dad_textgetselection("EQ", &from, &to)) {
        int end = to + 1;
        if (from == first && to == last) {
            end = from += inserted;
        } else {
            first = from;
            last = to;
            inserted = 0;
        }
        if (from < 0 || end <= from || end > static_cast<int>(text.size())) {
            text += added;
        } else {
            text.replace(from, end - from, added);
            inserted += static_cast<int>(std::char_traits<char>::length(added));
        }
        writeText("EQ", text);
    }
    calculate();
    return 0;
}

DA_CALLBACK(calc_add_variable_cb);

int calc_clear_eq_cb(const char*, const char*, const char* how) {  // "back": the last character; "ce": the last operand; else all
    std::string text;
    const std::string_view part = how ? how : "";
    if (part == "back" && readText("EQ", text))
        writeText("EQ", tools::CutUtf8(text, text.size() - !text.empty()));
    else if (part == "ce" && readText("EQ", text))
        writeText("EQ", text.substr(0, text.find_last_of("+-*/^")));
    else
        writeText("EQ", "");
    calculate();
    return 0;
}

DA_CALLBACK(calc_clear_eq_cb);

int calc_load_equation_text_cb() {
    kit_dad_setfileselectionparameters(lastFolder().c_str(), "*.txt|*.txt||", "txt");
    kit_dad_displayfileselectionbox("Load equation text", loadText);
    return 0;
}

DA_CALLBACK(calc_load_equation_text_cb);

int calc_save_equation_text_cb() {
    kit_dad_setfileselectionparameters(lastFolder().c_str(), "*.txt|*.txt||", "txt");
    kit_dad_displayfileselectionbox(saveTitle, saveText);
    return 0;
}

DA_CALLBACK(calc_save_equation_text_cb);

int calc_exit_cb() {
    kit_dad_deletedialog(dialog);
    return 0;
}

DA_CALLBACK(calc_exit_cb);

int calc_show_hide_messagescroll(const char* caller) {
    int wanted = 0;
    int32_t isVisible = 0;
    if (kit_dad_setcurrentdialog(dialog) || kit_dam_getcheckvalue("MessageScrollOption", &wanted)) return 0;
    kit_dad_getfieldattribute("MessageScroll", 1, &isVisible);
    if (wanted != isVisible) {
        const int32_t visible = wanted;
        kit_dad_setfieldattribute("MessageScroll", 1, &visible);
        const bool isOpen = std::string_view(caller ? caller : "") != "ApplicationInit";
        if (int width = 0, height = 0; isOpen && !wanted && !kit_daf_getframesize(dialog, &width, &height))
            kit_daf_setframesize(dialog, width, 10);  // as low as the rest allows
    }
    const int32_t kept = wanted;
    kit_das_setregistryvalue("GUI", "MessageScroll", 1, &kept);
    kit_dam_setcheckvalue("MessageScrollOption", wanted);
    return 0;
}

DA_CALLBACK(calc_show_hide_messagescroll);

int calc_load_values_cb() {
    kit_dam_changemenu(dialog, "calculator_menu");
    forEachText([](const std::string& field, const char* standard) {
        const char* value = nullptr;
        kit_das_getregistryvalue("Values", field.c_str(), 4, &value, standard);
        kit_dad_setfieldvalue(field.c_str(), value ? value : standard);
    });
    for (const auto& [field, standard] : choices) {
        int32_t value = standard;
        kit_das_getregistryvalue("Values", field, 1, &value, &standard);
        kit_dad_setfieldvalue(field, &value);
    }
    const int32_t atFirst = 1;
    int32_t showsMessages = atFirst;
    kit_das_getregistryvalue("GUI", "MessageScroll", 1, &showsMessages, &atFirst);
    kit_dam_setcheckvalue("MessageScrollOption", showsMessages != 0);
    return calc_show_hide_messagescroll("ApplicationInit");
}

DA_CALLBACK(calc_load_values_cb);

int calc_save_values_cb() {
    forEachText([](const std::string& field, const char*) {
        if (std::string value; readText(field, value)) kit_das_setregistryvalue("Values", field.c_str(), 4, value.c_str());
    });
    for (const auto& [field, standard] : choices)
        if (int32_t value = standard; !kit_dad_getfieldvalue(field, &value)) kit_das_setregistryvalue("Values", field, 1, &value);
    return 0;
}

DA_CALLBACK(calc_save_values_cb);

int calc_help_about_cb() {
    kit_dad_displayconfirmdialog("Numbrix", dialog, "win_message", "Numbrix v. 1.0 Alpha", "albl__OK");
    return 0;
}

DA_CALLBACK(calc_help_about_cb);
