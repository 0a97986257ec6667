#pragma once

bool adPartShowStoredValues(const char* kind);  // the analysis properties of new parts of the kind
