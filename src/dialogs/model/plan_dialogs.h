#pragma once

// Plans: models of others, whose differences the user takes over or not.

int diaPlanShowSetupDialog();
int planShowInfoDialog();
