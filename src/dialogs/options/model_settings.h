#pragma once

void diaApplyModelSettingsFromOptions();  // hands the model library what options say about its work; after settings were loaded or changed
