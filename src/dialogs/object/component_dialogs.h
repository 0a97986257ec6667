#pragma once

int dia_apply_macro_attributes(int component);  // the values applied in its dialog, then it is built anew; 1 done
