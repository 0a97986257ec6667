/*
 * Writes a test's dialog description to a file in its own directory and requires it to load
 * without error.
 */
#pragma once

#include <gtest/gtest.h>

#include <fstream>

#include "fenestra/services.h"
#include "support/system.h"

inline void describe(const System& system, const char* descriptions) {  // dialogs of a test's own
    std::ofstream(system / "test.ail") << descriptions;
    ASSERT_EQ(das_readail((system / "test.ail").c_str(), nullptr), FNK_ERROR_OK);
}
