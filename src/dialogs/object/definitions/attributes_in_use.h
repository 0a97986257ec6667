#pragma once

// A model from another office may come without its objects.inp: then no dialog shows what its objects have. Whoever opens it is told once,
// and again when others are missing.

void diaTellOfUndeclaredAttributes();
