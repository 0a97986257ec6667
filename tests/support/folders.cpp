/*
 * Gives tests their files: a unique temporary folder per object, the run folder found from the
 * place of the executable, and whole-file reading and writing in binary.
 */
#include "support/folders.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <sstream>

TemporaryFolder::TemporaryFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "vorskgirdex_test_XXXXXX").string();
    // mkdtemp replaces the six X in place, so name holds the real path afterwards.
    if (!mkdtemp(name.data())) throw std::runtime_error("no temporary folder: " + name);
    folder = name;
}

TemporaryFolder::~TemporaryFolder() {
    // With an error code remove_all reports a failure there instead of throwing out of the
    // destructor.
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
}

const std::string& runFolder() {
    // Test programs and benchmarks lie one folder below the build folder.
    static const std::string folder = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "run";
    // For build/tests/a the result is build/run, worked out once per process.
    return folder;
}

std::string readFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    EXPECT_TRUE(file) << "cannot read " << path;
    std::ostringstream content;
    content << file.rdbuf();
    return content.str();
}

void writeFile(const std::string& path, const std::string& content) {
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    std::ofstream(path, std::ios::binary) << content;
}
