#pragma once

#include <filesystem>
#include <string>

// Folders and files of one test. Each test gets its own, so that all run side by side.

class TemporaryFolder {  // a new empty folder, removed with everything in it at the end of the scope
public:
    TemporaryFolder();
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::filesystem::path& path() const { return folder; }
    std::string operator/(const std::string& name) const { return (folder / name).string(); }

private:
    std::filesystem::path folder;
};

const std::string& runFolder();                                       // what the program reads: read-only for tests
std::string readFile(const std::string& path);                        // the whole file; a test failure and "" when it can't be read
void writeFile(const std::string& path, const std::string& content);  // makes missing folders
