/*
 * Checks how programs are started, documents opened and mails kept, and with them some small
 * helpers for text, angles and identifiers. Small scripts in a temporary folder stand for the real
 * programs and leave their traces in files or exit codes. PATH, DISPLAY and TMP are changed for
 * the whole process, so their old values are saved first and set again at the end.
 */
#include "fundora/process.h"

#include <gtest/gtest.h>

#include "fundora/directory.h"
#include "fundora/misc.h"
#include "os/process.h"
#include "support/folders.h"

TEST(Process, OpensProgramsWithoutAShell) {
    const TemporaryFolder folder;
    const std::string program = folder / "My Tool";
    // The script writes each argument on its own line, then its working folder, and ends with 3.
    // So the test sees exactly how the command line was split.
    writeFile(program, "#!/bin/sh\nfor word in \"$@\"; do echo \"$word\"; done > out.txt\npwd >> out.txt\nexit 3\n");
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);

    const auto expanded = [&](std::string_view text) {
        return tools::ExpandVariables(text, [&](const std::string& name) { return name == "WHERE" ? folder.path().string() : ""; });
    };
    // The name has another case, a backslash and an .exe that the file on disk lacks, and is still
    // found. In the arguments only the quotes group words: ";ls", "$HOME" and "*" arrive as they
    // are, because no shell reads them.
    ShellHandle_t run =
        tools::StartProgram(expanded("\"%WHERE%\\my tool.exe\""), expanded("a \"b c\" %WHERE%;ls $HOME *"), folder.path().string());
    ASSERT_TRUE(tools::is_valid_shell(run));
    EXPECT_EQ(run.process->Wait(-1), 3);
    EXPECT_EQ(readFile(folder / "out.txt"), "a\nb c\n" + folder.path().string() + ";ls\n$HOME\n*\n" + folder.path().string() + "\n");

    ShellHandle_t sleeping = tools::start_panora_process("sleep", "30");
    // No value means that the program still runs.
    EXPECT_EQ(sleeping.process->Wait(10), std::nullopt);
    EXPECT_TRUE(tools::kill_process(sleeping));
    int code = -1;
    // An exit code other than 0 makes the call false, and the code itself comes back through the
    // pointer.
    EXPECT_FALSE(tools::LaunchAppAndWait("sh -c \"exit 4\"", {}, false, &code));
    EXPECT_EQ(code, 4);
    EXPECT_TRUE(tools::LaunchAppAndWait("true"));

    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    EXPECT_FALSE(tools::OpenDocument(folder / "none.pdf"));
    testing::internal::GetCapturedStderr();
    EXPECT_NE(testing::internal::GetCapturedStdout().find("nothing to open"), std::string::npos);
}

TEST(Process, ADesktopGetsDocumentsAndNoProgramsToOpen) {
    const TemporaryFolder folder;
    const std::string path = getenv("PATH"), display = getenv("DISPLAY") ? getenv("DISPLAY") : "";
    setenv("PATH", (folder.path().string() + ":/usr/bin:/bin").c_str(), 1);
    setenv("DISPLAY", ":0", 1);
    // The script named xdg-open stands first in PATH, so no real desktop program is started. All
    // three files are executable, so that right alone can't be what separates the document from
    // the launcher.
    for (const char* name : {"xdg-open", "list.pdf", "list.desktop"}) {
        writeFile(folder / name, "#!/bin/sh\n");
        std::filesystem::permissions(folder / name, std::filesystem::perms::owner_all);
    }
    // A .desktop file can start programs. The link hides one behind the ending of a document, so
    // the target's name has to decide.
    std::filesystem::create_symlink("list.desktop", folder / "other.pdf");
    // A folder called "x:" makes a local path look like an address with a scheme.
    std::filesystem::create_directory(folder / "x:");
    std::filesystem::copy_file(folder / "list.desktop", folder / "x:/list.desktop");
    testing::internal::CaptureStdout();
    EXPECT_TRUE(tools::OpenDocument(folder / "list.pdf"));
    EXPECT_FALSE(tools::OpenDocument(folder / "list.desktop"));
    EXPECT_FALSE(tools::OpenDocument(folder / "other.pdf"));
    EXPECT_FALSE(tools::OpenDocument(folder / "x://list.desktop"));
    EXPECT_FALSE(tools::OpenDocument("file://" + (folder / "list.desktop")));
    // The ending matters for local files only: a web address goes to the browser.
    EXPECT_TRUE(tools::OpenDocument("https://example.com/list.desktop"));
    testing::internal::GetCapturedStdout();
    setenv("PATH", path.c_str(), 1);
    display.empty() ? unsetenv("DISPLAY") : setenv("DISPLAY", display.c_str(), 1);
}

TEST(Process, MailThatCannotBeSentIsKept) {
    const TemporaryFolder folder;
    const std::string before = getenv("TMP") ? getenv("TMP") : "", display = getenv("DISPLAY") ? getenv("DISPLAY") : "";
    setenv("TMP", folder.path().c_str(), 1);
    // With no display the mail is written as a file into TMP and the call returns false.
    unsetenv("DISPLAY");
    writeFile(folder / "log.txt", "the log");
    testing::internal::CaptureStdout();
    // A line break in a header would begin another header, here a Bcc. In the address it becomes
    // two blanks, and in the subject it disappears inside the base64 text.
    EXPECT_FALSE(tools::MailTo("Größe\r\nBcc: x", "body", folder / "log.txt", "a@b.c\r\nBcc: x"));
    testing::internal::GetCapturedStdout();
    const std::string mail = readFile(folder / "mail_0001.eml");
    EXPECT_TRUE(mail.starts_with("To: a@b.c  Bcc: x\r\nSubject: =?UTF-8?B?R3LDtsOfZQ0KQmNjOiB4?=\r\n")) << mail;
    EXPECT_NE(mail.find("filename=\"log.txt\"\r\n\r\ndGhlIGxvZw==\r\n"), std::string::npos) << mail;
    before.empty() ? unsetenv("TMP") : setenv("TMP", before.c_str(), 1);
    if (!display.empty()) setenv("DISPLAY", display.c_str(), 1);
}

TEST(Misc, ReadsAttributeLines) {
    struct Case_s {
        const char* line;
        // The kind is 0 for a whole number, 1 for a decimal number, 2 for text and -1 for a line
        // that can't be read. Values of the other kinds keep what they had before the call.
        int kind, i;
        double d;
        const char* text;
    };
    // The part before the name may hold blanks and dots itself, as in "End plate v1.2". Only the
    // outer quotes of a text are removed. In "beam count 1.5" the only dot belongs to the number,
    // so there is no name to find.
    for (const Case_s& c : {Case_s{"beam_attributes.count 12\n", 0, 12, 0, ""},
                            {"End plate v1.2_attributes.count 12", 0, 12, 0, ""},
                            {"beam.count -2147483648", 0, INT_MIN, 0, ""},
                            {"beam.size 1.500000", 1, 0, 1.5, ""},
                            {"beam.name \"a \"b\" c\"", 2, 0, 0, "a \"b\" c"},
                            {"beam.name \"\"", 2, 0, 0, ""},
                            {"beam.size 2e3", 1, 0, 2000, ""},
                            {"beam count 1.5", -1, 0, 0, ""},
                            {"", -1, 0, 0, ""},
                            {"beam.x", -1, 0, 0, ""},
                            {"beam.x abc", -1, 0, 0, ""}}) {
        std::string name, text;
        int i = 0;
        double d = 0;
        EXPECT_EQ(tools::ParseAttributeLine(c.line, name, i, d, text), c.kind) << c.line;
        EXPECT_EQ(std::tuple(i, d, text), std::tuple(c.i, c.d, std::string(c.text))) << c.line;
        EXPECT_EQ(name.find_first_of(". "), name.npos) << name;
    }
    // The limit counts bytes, and ö takes the third and fourth. With 4 it fits, with 3 it is
    // dropped whole instead of being cut in two.
    EXPECT_EQ(tools::CutUtf8("Größe", 4), "Grö");
    EXPECT_EQ(tools::CutUtf8("Größe", 3), "Gr");
    // Angles are in degrees from 0 upwards, so straight down is 270 and not -90. A vector without
    // length gives 0.
    EXPECT_EQ(tool_vector_angle({0, -2, 0}), 270);
    EXPECT_EQ(tool_vector_angle({}), 0);
    const std::string guid = mainGUIDCreator::CreateGuid();
    // The character at index 14 is the version digit of a UUID, and 4 marks a random one.
    EXPECT_TRUE(guid.size() == 36 && guid[14] == '4' && guid != mainGUIDCreator::CreateGuid()) << guid;
}
