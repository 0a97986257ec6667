#pragma once

bool dia_screw_tell_if_not_made(int id);  // true: the catalog has none that is long enough, or none of this kind, and the user is told
