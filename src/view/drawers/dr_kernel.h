#pragma once

int ndr_init_fonts();  // of texts in model views; 0 when the main one can't be loaded
