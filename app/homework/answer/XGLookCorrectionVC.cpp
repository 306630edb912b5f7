#include "app/homework/answer/XGLookCorrectionVC.h"

XGLookCorrectionVC::XGLookCorrectionVC(Correction shown) : correction(std::move(shown)) {}

void XGLookCorrectionVC::viewDidLoad() { setTitle("查看批改"); }
