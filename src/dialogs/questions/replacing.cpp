#include "dialogs/questions/replacing.h"

#include <filesystem>
#include <set>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/dstring.h"
#include "dialogs/questions/question.h"
#include "fundora/directory.h"

bool diaReplacing_c::MayWrite(const std::string& path) {
    static std::set<std::pair<std::string, std::string>> written;  // model and file
    if (answer == LEAVE) return false;
    std::error_code error;
    const std::string model = sysSystemDirectories_c::GetModelDirectory();
    const std::filesystem::path file = std::filesystem::weakly_canonical(path, error);
    const std::filesystem::path inModel = file.lexically_relative(std::filesystem::weakly_canonical(model, error));
    if (error || (!inModel.empty() && *inModel.begin() != "..")) return true;
    const bool isOwn = !written.emplace(model, file.string()).second;
    if (isOwn || answer == REPLACE || !diaAreDialogsEnabled() || !std::filesystem::exists(file, error)) return true;

    std::string text = diaGetLabelText("albl_Files_of_another_job");
    StdStringReplaceAll(text, "[FILE]", file.filename().string());
    StdStringReplaceAll(text, "[FOLDER]", file.parent_path().string());
    diaQuestion_c question;
    question.SetTitle("albl_Replace_confirmation");
    question.SetMessage(text.c_str());
    question.SetThirdText("warning");
    question.SetButton1("albl_Replace", REPLACE);
    question.SetButton2("albl__Cancel", LEAVE);
    answer = question.Ask() == REPLACE ? REPLACE : LEAVE;
    if (answer == LEAVE) written.erase({model, file.string()});
    return answer == REPLACE;
}
