/*
 * Draws a curved part by running the script lines that a user's input would produce. A curved beam
 * takes the three points directly, while a polybeam is drawn with a corner first and that corner
 * is then changed to an arc point.
 */
#pragma once

#include <gtest/gtest.h>

#include <initializer_list>
#include <string>

#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "shell/startup/appl_script.h"

// Through three points ("0,0,3000"), as users do: a curved beam, or a polybeam whose middle corner becomes an arc point.
inline void drawArc(bool isPolybeam, const std::string& start, const std::string& crown, const std::string& end) {
    const auto play = [](std::initializer_list<std::string> lines) {
        for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    };
    play({isPolybeam ? "action CreatePolybeam" : "action CreateCurvedBeam", "keyin " + start, "keyin " + crown, "keyin " + end});
    // The end point is entered a second time for the polybeam, whose number of points is open.
    if (isPolybeam) play({"keyin " + end});
    play({"action Interrupt"});
    if (!isPolybeam) return;
    // Takes the last id in the list as the new beam. The 2 after it names the corner at the crown.
    const std::string arc = std::to_string(productmodel::Structural().ObjectIds(DB_PART).back());
    play({"action ChamferProperties", "set dia_chamfer_dialog chamfer_type \"Arc point\"", "push dia_chamfer_dialog ok",
          "run acmd_chamfer_polygon_vertex \"\" obj#" + arc + ":2"});
}
