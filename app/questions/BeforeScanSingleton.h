#pragma once

class ViewController;

/// The way to the scan screen, which a student who may not use the camera does not find open.
struct BeforeScanSingleton {
    static BeforeScanSingleton &shareScan();

    void ShowSelectedType(ViewController &from) const;
};
