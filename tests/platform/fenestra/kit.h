#pragma once

#include <gtest/gtest.h>

#include <string>

#include "fenestra/binding.h"
#include "fenestra/drive.h"

// A small system around the kit: its records, its callbacks, and a trace of what they were told.

struct test_part_t {
    char profile[16];
    int32_t number;
    double length;
    int32_t isVisible;
    char kind[8];
};
struct test_row_t {
    int32_t number;
    char name[24];
    double weight;
};
struct test_small_t {
    int32_t only;
};

extern std::string trace;  // callbacks write "name(arguments) "
std::string TakeTrace();

void Describe(const std::string& text);  // reads it as a description file; a failure of the test when it is refused

class Kit : public testing::Test {
protected:
    void TearDown() override;  // closes what was displayed, ends commands, forgets hooks

    fenestra::drive::Hurry hurry;
};
