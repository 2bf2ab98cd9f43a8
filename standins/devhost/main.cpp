#include <cstdio>
#include <cstdlib>
#include <exception>

#include "devhost/host.h"

int main() {
    try {
        devhost::Host host(devhost::PlugInLibrary::Load(devhost::ProgramFolder() + L"Tessera.dll"));
        if (!host.GetPlugIn().Start()) {
            std::fputs("devhost: the plug-in refused to start\n", stderr);
            return EXIT_FAILURE;
        }
        // TODO: run the script or show the window that the command line asks for.
        return EXIT_SUCCESS;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "devhost: %s\n", error.what());
        return EXIT_FAILURE;
    }
}
