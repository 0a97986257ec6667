#include <gtest/gtest.h>

#include "support/host_program.h"

namespace fs = std::filesystem;

// One round of what tools/soak does for minutes. The seed meets other steps whenever the kit gains an action or a field, so a failure
// may show a fault that is older than your change: `build/tools/soak EMPTY_FOLDER 3 1000` repeats it and leaves the steps.

namespace {

// The random user may save catalogs for all models. The soak is fenced in, but not the program that plays its steps.
void copyInstallation(const fs::path& to) {
    const fs::path from = runFolder();
    fs::create_directories(to / "bin");
    for (const auto& entry : fs::directory_iterator(from))
        if (entry.path().filename() != "bin") fs::copy(entry, to / entry.path().filename(), fs::copy_options::recursive);
    for (const auto& entry : fs::directory_iterator(from / "bin"))
        if (entry.path().filename() != "VorskGirdex") fs::create_symlink(entry, to / "bin" / entry.path().filename());
    fs::copy(from / "bin/VorskGirdex", to / "bin/VorskGirdex");  // it finds everything else from its own path
}

}  // namespace

TEST(Soak, ARandomUserBreaksNothingAndLeavesStepsThatTheProgramPlays) {
    const TemporaryFolder folder;
    auto soak = os::Start(runFolder() + "/../tools/soak", {folder.path(), "3", "1000"}, {.output = folder / "output.txt"});
    ASSERT_TRUE(soak);
    const int code = soak->Wait().value_or(-1);
    const std::string output = readFile(folder / "output.txt"), home = folder.path().string();
    std::string steps = readFile(folder / "steps.txt");
    if (code == 77) GTEST_SKIP() << output;
    ASSERT_EQ(code, 0) << output << "after the steps\n…" << steps.substr(steps.size() - std::min<size_t>(steps.size(), 500));

    const TemporaryFolder installation;
    copyInstallation(installation.path());
    HostProgram program(installation.path());  // where the user has chosen a folder of his own, this one chooses its own
    for (size_t at = 0; (at = steps.find(home, at)) != std::string::npos;) steps.replace(at, home.size(), program.home.path().string());
    const std::string parts = readFile(folder / "parts.txt"), played = program.Run("log off\n" + steps).output;
    EXPECT_NE(played.rfind('\n' + parts + "> exit 0"), std::string::npos) << "the script does not lead to\n" << parts;
}
