#include <gtest/gtest.h>

#include <cstdlib>

// The font library loses a few bytes when it reads its configuration, once in a process.
extern "C" [[gnu::visibility("default")]] const char* __lsan_default_suppressions() { return "leak:libfontconfig.so"; }

int main(int argc, char** argv) {
    setenv("QZT_REGISTRY_FILE", "", 0);  // the registry of whoever runs the tests stays as it is
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
