#include "platform/win32/ActivationContext.h"

// The linker puts this at the start of the module.
extern "C" IMAGE_DOS_HEADER __ImageBase;

namespace Brisk::System {
namespace {

// Where a library keeps its manifest.
constexpr WORD ManifestResource = 2;

struct Context {
    Context() {
        ACTCTXA description{};
        description.cbSize = sizeof description;
        description.dwFlags = ACTCTX_FLAG_HMODULE_VALID | ACTCTX_FLAG_RESOURCE_NAME_VALID;
        description.hModule = reinterpret_cast<HMODULE>(&__ImageBase);
        description.lpResourceName = MAKEINTRESOURCEA(ManifestResource);
        handle = CreateActCtxA(&description);
    }
    ~Context() {
        if (handle != INVALID_HANDLE_VALUE) ReleaseActCtx(handle);
    }
    HANDLE handle;
};

} // namespace

CActivationContext::CActivationContext() {
    static const Context context;
    active_ = context.handle != INVALID_HANDLE_VALUE && ActivateActCtx(context.handle, &cookie_);
}

CActivationContext::~CActivationContext() {
    const DWORD error = GetLastError();
    if (active_) DeactivateActCtx(0, cookie_);
    SetLastError(error);
}

} // namespace Brisk::System
