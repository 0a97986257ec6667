/*
 * Declares the call that shows the phase manager.
 */
#pragma once

int diaShowPhaseManager();
