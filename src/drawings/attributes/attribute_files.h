#pragma once

void ClearAttributeFileCache();  // after files in attribute folders have changed
