#include <gtest/gtest.h>

#include <cstdlib>

int main(int argc, char** argv) {
    setenv("QZT_REGISTRY_FILE", "", 0);  // the registry of whoever runs the tests stays as it is
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
