// A test driver: a program of its own that opens a model, copies its parts and takes that back, with a dump of each state.
//
//     tools/build driver && build/run/bin/driver ~/VorskGirdexModels/Portal
//
// Calls that QzTestingApi has no member for are lines of a script or commands by keyword: shell/startup/appl_script.h.

#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include "shell/startup/appl_environments.h"
#include "shell/startup/appl_login.h"
#include "shell/startup/appl_script.h"
#include "shell/startup/appl_startup.h"
#include "testing/testing_api.h"

namespace {

FILE* console;  // standard output becomes the session log

void login(char* program) {
    const std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    setenv("QZ_DIR", folder.parent_path().c_str(), 1);
    char* arguments[] = {program};
    application_init(0, arguments);
    tool_strlist_t names, paths;
    vgGetAvailableEnvironments(&names, &paths, nullptr);
    vgDoLogin(paths.count ? paths.items[0] : "", "", nullptr);
}

void dump(const std::string& name) {  // name.tfr in the model's folder
    vgRunScriptLine(("callback acmdTestExportModelState objectpos_v4," + name).c_str(), nullptr);
}

void tell(const char* what, int failed) { std::fprintf(console, "%s: %s\n", what, failed ? "failed" : "done"); }

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::puts("driver MODEL_FOLDER");
        return 2;
    }
    const std::string model = std::filesystem::absolute(arguments[1]);
    console = fdopen(dup(1), "w");
    setvbuf(console, nullptr, _IOLBF, 0);
    login(arguments[0]);

    QzTestingApi api;
    tell("open", api.OpenModel(model.c_str()));
    dump("before");
    int savepoint = 0;
    tell("savepoint", api.CreateSavepoint(&savepoint));

    tell("select all", api.SelectAllObjects("standard"));
    int selected = 0, *ids = nullptr;
    api.GetSelectedObjects(&selected, &ids);
    std::vector<int> parts;
    for (int i = 0, type = 0; i < selected; ++i)
        if (api.GetObjectType(ids[i], &type) == 0 && (type == 1 || type == 2)) parts.push_back(ids[i]);
    std::free(ids);
    tell("copy", api.Copy(2, 0, 5000, 0, static_cast<int>(parts.size()), parts.data()));
    dump("copied");

    tell("roll back", api.RollbackToSavepoint(savepoint));
    dump("rolled_back");
    tell("save", api.SaveModel(nullptr));
    tell("open again", api.OpenModel(model.c_str()));
    dump("opened_again");
    std::_Exit(0);  // nothing is left to save
}
