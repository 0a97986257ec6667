#pragma once

void selt_set_pick_tolerance(int pixels);
