#pragma once

// What open dialogs list or show may have come from others. What a user has typed and not applied stays, but in the dialogs of settings and
// project properties, which would give all their fields to the model.
void shrRefreshOpenDialogs(bool haveOptionsChanged);
