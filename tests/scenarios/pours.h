#pragma once

#include <gtest/gtest.h>

#include <string>

#include "base/options/opt_options.h"
#include "fenestra/drive.h"
#include "shell/startup/appl_script.h"

// Switches pours on, and off at its end: other models of this program have none, nor panels for them.
class Pours {
public:
    Pours() { Switch("Enable"); }
    ~Pours() {
        Switch("Disable");
        optOptions_c::Get().ResetToDefault("QZ_ENABLE_POUR_MANAGEMENT");
    }
    Pours(const Pours&) = delete;
    Pours& operator=(const Pours&) = delete;

private:
    static void Switch(const std::string& how) {
        fenestra::drive::Answer(how + " pours", 1);
        EXPECT_TRUE(vgRunScriptLine("menu main_menu \"Modeling/Pours/Pours and pour breaks\"", nullptr));
    }
};
