/*
 * Checks file names, folder listings, the making and removing of folders, the search for settings
 * and the names of autosaved models. Names may come with backslashes and in either case, and are
 * still found. The model, project, firm, system and autosave folders are process-wide, so the
 * tests that set them clear them at the end. The files they work on lie in a temporary folder of
 * each test.
 */
#include "fundora/directory.h"

#include <gtest/gtest.h>

#include "fundora/file.h"
#include "fundora/find_files.h"
#include "support/folders.h"

using Names_t = std::vector<std::string>;

TEST(Directory, CutsAndJoinsNames) {
    struct Case_s {
        const char *folder, *name, *path;
    };
    // Backslashes become slashes, and a slash is added only where one is needed. A name that
    // begins with a slash stands for itself, so the folder is dropped.
    for (const auto& [folder, name, path] :
         {Case_s{"C:\\a\\", "b.txt", "C:/a/b.txt"}, {"a", "b\\c", "a/b/c"}, {"", "b", "b"}, {"/", "b", "/b"}, {"a/", "/b", "/b"}})
        EXPECT_EQ(tool_create_full_filename(folder, name), path);

    struct Parts_s {
        const char *path, *folder, *name, *extension, *stem;
    };
    // A dot counts as the start of an extension only inside the last name and not as its first
    // character, so /a.b/c and .profile have none. Of two extensions just the last is cut. The
    // stem keeps the separators as they were given.
    for (const Parts_s& p : {Parts_s{"/a.b/c", "/a.b", "c", "", "/a.b/c"},
                             {"a\\b.tar.gz", "a", "b.tar.gz", ".gz", "a\\b.tar"},
                             {"/x", "/", "x", "", "/x"},
                             {"x.txt", "", "x.txt", ".txt", "x"},
                             {"/h/.profile", "/h", ".profile", "", "/h/.profile"},
                             {"a/", "a", "", "", "a/"},
                             {"", "", "", "", ""}}) {
        EXPECT_EQ(tool_get_dir_from_filename(p.path), p.folder);
        EXPECT_EQ(tools::GetFileName(p.path), p.name);
        EXPECT_EQ(tools::GetFileNameExtension(p.path), p.extension);
        EXPECT_EQ(toolStripExtension(p.path), p.stem);
    }
    for (const char* name : {"", ".", "..", "a/b", "a:b", "a\tb", "what?"}) EXPECT_FALSE(tool_is_valid_filename(name)) << name;
    EXPECT_TRUE(tool_is_valid_filename("Träger 1.2 (neu)"));
}

TEST(Directory, ListsInNaturalOrder) {
    const TemporaryFolder folder;
    for (const char* name : {"b10.rpt", "B2.RPT", "b2a.rpt", "a.rpt", "ä1.rpt", "b02.rpt", "x.lis", "Sub/x"}) writeFile(folder / name, "");
    const std::string path = folder.path();
    // Digits compare as numbers and letters without regard to case, so B2, b02 and b2a come before
    // b10. Folders are sorted in among the files.
    EXPECT_EQ(tool_get_dir_files(path), (Names_t{"a.rpt", "B2.RPT", "b02.rpt", "b2a.rpt", "b10.rpt", "Sub", "x.lis", "ä1.rpt"}));
    EXPECT_EQ(tool_get_files_from_dir(path, "B*.rp?"), (Names_t{"B2.RPT", "b02.rpt", "b2a.rpt", "b10.rpt"}));
    EXPECT_EQ(tool_get_files_from_dir(path, "?1.*"), (Names_t{"ä1.rpt"})) << "one character, however many bytes";
    EXPECT_EQ(tool_get_dir_subdirs(path), (Names_t{"Sub"}));
    // Eight entries less the folder Sub.
    EXPECT_EQ(tool_get_dir_nfiles("*", path), 7);
    // The last argument is the start of the name as text, so b02 does not match b2 although both
    // sort as 2.
    EXPECT_EQ(tools::CachedFileSystem_c::GetSystemFiles(path, ".rpt", "b2"), (Names_t{"B2.RPT", "b2a.rpt"}));
    EXPECT_EQ(tools::FindFilesInDirectory(path, std::regex(".*\\.lis")), (Names_t{"x.lis"}));
    EXPECT_EQ(tool_get_dir_files(folder / "none"), Names_t());
}

TEST(Directory, MakesAndRemovesFoldersButNoneThatMatter) {
    const TemporaryFolder folder;
    // The parent is missing, and false forbids making it along the way.
    EXPECT_FALSE(tool_mkdir(folder / "a/b", false));
    EXPECT_TRUE(tool_mkdir(folder / "a\\b\\"));
    EXPECT_FALSE(tool_mkdir(folder / "A/B")) << "it is there";
    writeFile(folder / "kept/file", "x");
    std::filesystem::create_directory_symlink(folder / "kept", folder / "a/link");
    // The folder still holds others, and without true only an empty one may go.
    EXPECT_FALSE(tool_rmdir(folder / "a", false));
    // A link is refused as a target itself, but goes along when the folder around it is removed.
    EXPECT_FALSE(tool_rmdir(folder / "a/link", true));
    EXPECT_TRUE(tool_rmdir(folder / "a", true));
    EXPECT_TRUE(tool_exist_file(folder / "kept/file")) << "what a link leads to stays";

    // Copied into a string, because the pointer from getenv may no longer hold after setenv.
    const std::string home = getenv("HOME") ? getenv("HOME") : "";
    std::filesystem::create_directories(folder / "home/anna");
    setenv("HOME", (folder / "home/anna").c_str(), 1);
    EXPECT_FALSE(tool_rmdir(folder / "home/anna", true));
    // Resolves to the folder that contains the home folder, so removing it would take the home
    // folder along.
    EXPECT_FALSE(tool_rmdir(folder / "home/anna/..", true));
    EXPECT_FALSE(tool_rmdir("/", true));
    setenv("HOME", home.c_str(), 1);
    EXPECT_TRUE(tool_exist_directory(folder / "home/anna"));
}

TEST(Directory, SettingsAreFoundInTheirOrder) {
    const TemporaryFolder folder;
    for (const char* name :
         {"model/attributes/a", "project/a", "firm/attributes/a", "firm/b", "system 1/b", "system2/attributes/b", "system2/c"})
        writeFile(folder / name, name);
    db_initjobname(folder / "model");
    sysSystemDirectories_c::SetProjectDirectory(folder / "project");
    sysSystemDirectories_c::SetFirmDirectory(folder / "firm\\");
    // The empty entry between the semicolons must vanish and the slash after system2 must be cut,
    // while a folder that does not exist stays in the list.
    const std::string system = folder / "system 1" + ";;" + (folder / "system2/") + ";" + (folder / "none");
    sysSystemDirectories_c::SetQzSystemDirectories(system);

    // The model comes first, then project, firm and the system folders in their given order. Where
    // a folder has the wanted subfolder, that one goes ahead of the folder itself; the model gives
    // its subfolder alone.
    EXPECT_EQ(sysSystemDirectories_c::GetSystemDirectories("attributes"),
              (Names_t{folder / "model/attributes", folder / "project", folder / "firm/attributes", folder / "firm", folder / "system 1",
                       folder / "system2/attributes", folder / "system2", folder / "none"}));
    EXPECT_EQ(tools::LocateFile(system, "B"), folder / "system 1/b");
    // Searches the given folders only, so the file of that name in the project is not found.
    EXPECT_EQ(tools::LocateFile(system, "a"), "");
    EXPECT_EQ(tools::LocateFile("", folder / "project/A"), folder / "project/a") << "a full path needs no folders";
    db_set_jobname({}, {});
    sysSystemDirectories_c::SetProjectDirectory({});
    sysSystemDirectories_c::SetFirmDirectory({});
    // The three system folders are left once model, project and firm are cleared.
    EXPECT_EQ(sysSystemDirectories_c::GetSystemDirectories().size(), 3u);
    sysSystemDirectories_c::SetQzSystemDirectories({});
}

TEST(Directory, AutosavedModelsOfOneNameKeepApart) {
    const TemporaryFolder folder;
    // The user becomes part of a file name, so the slash has to be replaced, here by an
    // underscore.
    setenv("USERNAME", "an/na", 1);
    for (const char* name : {"a/hall", "b/hall"}) std::filesystem::create_directories(folder / name);
    ASSERT_TRUE(db_initjobname(folder / "a\\hall\\hall.db1"));
    EXPECT_EQ(db_get_jobname().name, "hall");
    EXPECT_EQ(db_get_full_modelname(), folder / "a/hall/hall.db1");
    EXPECT_EQ(db_auto_save_target(db_get_full_modelname()), folder / "a/hall/hall.db1_an_na") << "beside the model";

    dbSetAutosaveDirectory(folder / "saved");
    const std::string target = db_auto_save_target(db_get_full_modelname());
    EXPECT_TRUE(target.starts_with(folder / "saved/hall_"));
    // Both models are called hall, so in the shared folder the name must also depend on where the
    // model lies.
    EXPECT_NE(target, db_auto_save_target(folder / "b/hall/hall.db1"));
    // The target is just a name until a file exists there; then the same call returns it.
    EXPECT_EQ(db_get_auto_save_full_dbname(db_get_full_modelname()), "");
    // The autosaved model, its log, and a file whose name merely begins the same way. Removing by
    // prefix would wrongly take the third, which belongs to a user an_na2.
    for (const char* end : {"", ".log", "2"}) writeFile(target + end, "x");
    EXPECT_EQ(db_get_auto_save_full_dbname(db_get_full_modelname()), target);
    EXPECT_TRUE(db_remove_auto_save_files());
    EXPECT_EQ(tool_get_dir_files(tool_get_dir_from_filename(target)), (Names_t{"hall.db1_an_na2"})) << "another user's";
    dbSetAutosaveDirectory({});
    db_set_jobname({}, {});

    const std::string first = tool_create_unique_filename(folder / "snap_", ".png");
    EXPECT_EQ(first, folder / "snap_000000000001.png");
    // The next number comes although the test itself has written nothing under the first name.
    EXPECT_EQ(tool_create_unique_filename(folder / "snap_", ".png"), folder / "snap_000000000002.png");
}
