#pragma once

void selt_init();  // at the start, before anything can be selected
