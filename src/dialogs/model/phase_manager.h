#pragma once

int diaShowPhaseManager();
