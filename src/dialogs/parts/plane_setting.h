#pragma once

int diaGetPlaneSetting();  // which kind of planes of an object the user picks
