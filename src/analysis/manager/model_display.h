#pragma once

void analysisRedrawDisplayedModels();  // in the model views
