/*
 * Plays a documentation page as a test: each command on it runs in a real shell, and its output
 * has to equal the text shown below it. Reader_c prepares a temporary home folder with a runnable
 * copy of the project. The test reads the page line by line and hands over each command once its
 * shown text is complete. The commands share that folder, so later ones may build on the files of
 * earlier ones.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>

#include "os/process.h"
#include "support/folders.h"

// docs/programs.md, from its first command to the last one, as somebody would try it who has the project before him.

namespace fs = std::filesystem;

namespace {

class Reader_c {  // of that page, with a project and a home folder of his own
public:
    Reader_c() {
        fs::create_directories(home / "build/run/bin");
        // The environments are copied, so that what a command changes in them stays in the
        // temporary folder; a link would lead into the real one.
        for (const auto& one : fs::directory_iterator(runFolder()))
            if (const std::string name = one.path().filename(); name == "environments")
                fs::copy(one.path(), home / ("build/run/" + name), fs::copy_options::recursive);
            else if (name != "bin")
                fs::create_symlink(one.path(), home / ("build/run/" + name));
        for (const auto& one : fs::directory_iterator(runFolder() + "/bin")) {
            const std::string name = one.path().filename(), place = home / ("build/run/bin/" + name);
            // The program is a real copy, so its resolved path lies in this home; that of a link
            // would lie in the project.
            name == "VorskGirdex" ? fs::copy(one.path(), place) : fs::create_symlink(one.path(), place);
        }
        fs::create_symlink(fs::path(runFolder()).parent_path() / "platform", home / "build/platform");
        for (const std::string folder : {"docs", "platform"}) fs::create_symlink(PROJECT + folder, home / folder);
        writeFile(home / "run", "#!/bin/sh\nexec build/run/bin/VorskGirdex \"$@\"\n");
        fs::permissions(home / "run", fs::perms::owner_all);
    }

    // An emptied environment keeps the settings of whoever runs the tests out of the result. The
    // exit status is not looked at.
    std::string Do(const std::string& command) {
        const std::string output = home / "output.txt", folder = home.path();
        auto shell = os::Start("/usr/bin/env",
                               {"-i", "PATH=/usr/bin:/bin", "HOME=" + folder, "TMPDIR=" + folder, "XDG_RUNTIME_DIR=" + folder,
                                "USERNAME=tester", "bash", "-c", command},
                               {.folder = folder, .output = output});
        if (shell) shell->Wait(100000);
        return readFile(output);
    }
    void Write(const std::string& name, const std::string& text) { writeFile(home / name, text); }

private:
    const TemporaryFolder home;
};

}  // namespace

TEST(OwnPrograms, DoWhatTheirPageShows) {
    Reader_c reader;
    std::istringstream page(readFile(PROJECT "docs/programs.md"));
    std::string command, shown;
    int commands = 0;
    const auto finish = [&] {
        // The text below a "cat" is taken as the content of that file and written, not compared.
        if (command.starts_with("cat ")) {
            reader.Write(command.substr(4), shown);
        } else if (!command.empty()) {
            EXPECT_EQ(reader.Do(command), shown) << "$ " << command;
        }
        commands += !command.empty();
        command.clear();
        shown.clear();
    };
    // Text outside a command is skipped. A block has to end with a bare fence, for nothing
    // finishes a command that is still open at the end of the page.
    for (std::string line; std::getline(page, line);)
        if (const bool isCommand = line.starts_with("$ "); isCommand || line == "```") {
            finish();
            if (isCommand) command = line.substr(2);
        } else if (!command.empty()) {
            shown += line + '\n';
        }
    // Without this a page that could not be read would pass, having no command to fail.
    EXPECT_GE(commands, 15);
}
