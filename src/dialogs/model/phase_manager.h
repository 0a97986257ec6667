#pragma once

int diaShowPhaseManager();  // 1
