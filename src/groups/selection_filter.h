#pragma once

bool ResetSelectionFilterToStandard();  // in its dialog and in the toolbar
