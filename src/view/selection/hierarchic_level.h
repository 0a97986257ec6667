#pragma once

void sel_reset_hierarchic_level();  // picks take objects as they are, not what they are part of
