#pragma once

int diaDisplayActiveMultiusersDialog();  // who works with the model server
int diaDisplayProjectDialog();
int diaDisplayLotDialog();
int diaDisplayLottingDialog();  // puts the selected assemblies into lots
