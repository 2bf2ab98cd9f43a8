/*
 * Carries one document through GDI's StartDoc, StartPage, EndPage and EndDoc, with a painter
 * attached while a page is open. A job either owns its device and document or draws into a
 * document begun elsewhere, and own_device_ tells the two apart at the end. With two pages, Join
 * starts the first, one NextPage starts the second, and another ends it and still answers true.
 */
#include "graphics/print/print_job.h"

#include <utility>

#include "graphics/gdi/gdi_objects.h"

namespace oldpack {

std::unique_ptr<VPrintJob> VPrintJob::Start(OwnedDC device, uint32_t page_count, const std::wstring& name,
                                            const std::optional<std::wstring>& output_path) {
    std::unique_ptr<VEmptiedFile> output;
    if (output_path) {
        output = std::make_unique<VEmptiedFile>(*output_path);
        if (output->Create() != kNoError) return nullptr;
    }
    const DOCINFOW document = {sizeof document, name.c_str(), output ? output->GetPath().c_str() : nullptr,
                               nullptr, 0};
    // A null device is caught only here, after the file was emptied; leaving without Keep brings
    // its contents back.
    if (!device || ::StartDocW(device.get(), &document) <= 0) return nullptr;
    std::unique_ptr<VPrintJob> job = Join(device.get(), page_count);
    if (job) {
        job->own_device_ = std::move(device);
        job->output_ = std::move(output);
    } else {
        ::AbortDoc(device.get());
    }
    return job;
}

std::unique_ptr<VPrintJob> VPrintJob::Join(HDC device, uint32_t page_count) {
    std::unique_ptr<VPrintJob> job(new VPrintJob(device, page_count));
    return job->StartPage() ? std::move(job) : nullptr;
}

bool VPrintJob::StartPage() {
    if (::StartPage(device_) <= 0) return false;
    page_open_ = true;
    if (pages_left_ > 0) --pages_left_;
    ::SetMapMode(device_, MM_TEXT);
    ::SetViewportOrgEx(device_, 0, 0, nullptr);

    const ScreenDC screen;
    const auto scale_of = [&](int index) {
        return double(::GetDeviceCaps(device_, index)) / ::GetDeviceCaps(screen.Get(), index);
    };
    const ScaleFactors scale = {scale_of(LOGPIXELSX), scale_of(LOGPIXELSY)};
    painter_.AttachDC(device_);
    painter_.SetScale(scale.x, scale.y);
    // The device's origin is the corner of the printable area. At 600 dpi against a screen of 96
    // the scale is 6.25, so an offset of 150 device pixels moves the origin by -24 screen pixels,
    // to the corner of the paper.
    painter_.PushOrigin(-TruncateToPixel(::GetDeviceCaps(device_, PHYSICALOFFSETX) / scale.x),
                        -TruncateToPixel(::GetDeviceCaps(device_, PHYSICALOFFSETY) / scale.y));
    return true;
}

bool VPrintJob::EndPage() {
    painter_.AttachDC(nullptr);
    return std::exchange(page_open_, false) && ::EndPage(device_) > 0;
}

bool VPrintJob::NextPage() {
    return EndPage() && (pages_left_ == 0 || StartPage());
}

bool VPrintJob::End(bool abort) {
    if (abort) {
        painter_.AttachDC(nullptr);
        ::AbortDoc(device_);
        return false;
    }
    const bool page_ended = !page_open_ || EndPage();
    // EndDoc stands first so that it runs even after a page that failed.
    const bool taken = (!own_device_ || ::EndDoc(device_) > 0) && page_ended;
    if (taken && output_) output_->Keep();
    return taken;
}

}  // namespace oldpack
