#pragma once

int diaShowMaterialManager(const char* dialog);
