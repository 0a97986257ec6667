#pragma once

int diaShowGridDialog();
int diaShowGridPlaneDialog();
