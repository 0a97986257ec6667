#pragma once

int gratShowSelectionFilterDialog();  // 0
