#pragma once

// What has come from another office may lack its objects.inp: then no dialog shows what the objects have. The user is told once, when he
// opens the model or takes them in, and again when others are missing.

void diaTellOfUndeclaredAttributes();
