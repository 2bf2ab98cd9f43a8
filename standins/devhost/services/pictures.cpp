/*
 * Stores pictures as bytes under numbers that serve as handles, and answers the services that
 * create, copy, change, measure and draw them. The bytes are rendered when a size or a drawing is
 * first needed, and the rendering is kept until the bytes are replaced. Services for an existing
 * picture share one lookup, which fails for an unknown handle. Conversion to a metafile works on
 * bytes in a memory handle and uses no stored picture.
 */
#include "devhost/services/pictures.h"

#include <algorithm>

#include "abi/mac_layer/memory.h"
#include "abi/mac_layer/ports.h"
#include "devhost/service_table.h"

namespace devhost {
namespace {

constexpr int16_t kWhiteIsTransparent = 8;

std::span<const uint8_t> BytesGiven(const WideServiceRecord& record) {
    // A negative length would turn into a huge size, so it counts as no bytes, as a null pointer
    // does.
    if (!record.pointer || record.main.param1 <= 0) return {};
    return {static_cast<const uint8_t*>(record.pointer), static_cast<size_t>(record.main.param1)};
}

/// While printing, the rectangle comes in pixels of the screen.
void Draw(const Rendering& rendering, const WideServiceRecord& record) {
    const auto dc = static_cast<HDC>(record.pointer);
    const ServiceRecord& main = record.main;
    const HDC screen = mac::GetPortDC(mac::GetDefaultPort());
    // With a printer at 600 dots per inch and a screen at 96 the zoom is 6.25, and an edge at 100
    // pixels lands at 625. The factor 1.0 keeps the division from being cut to 6.
    const double zoom =
        main.flag ? 1.0 * ::GetDeviceCaps(dc, LOGPIXELSX) / ::GetDeviceCaps(screen, LOGPIXELSX) : 1.0;
    const auto edge = [&](int64_t pixels) {
        // The limits keep the product within the range of a LONG, beyond which the conversion from
        // double is undefined.
        return static_cast<LONG>(std::clamp<double>(pixels * zoom, -(1 << 26), 1 << 26));
    };
    // Position and size are added before scaling, so rectangles that touch on the screen also
    // touch on paper.
    const RECT frame = {edge(main.param1), edge(main.param2), edge(main.param1 + main.param3),
                        edge(main.param2 + main.param4)};
    rendering.Draw(dc, frame, main.long_value, zoom, main.integer_value == kWhiteIsTransparent);
}

void ConvertToMetafile(ServiceRecord& record) {
    const Rendering rendering(mac::HandleLock(static_cast<mac::Handle>(record.handle)).Bytes());
    // Any format other than the Windows metafile gets an enhanced one. A null result is reported
    // as a failure.
    record.param1 = record.param2 == kWindowsMetafileFormat ? AddressParam(rendering.NewWindowsMetafile())
                                                            : AddressParam(rendering.NewEnhancedMetafile());
    if (record.param1 == 0) record.error = kServiceFailed;
}

}  // namespace

const Rendering& Pictures::Picture::Rendered() {
    // The reference holds only until the bytes are replaced, which drops the rendering.
    if (!rendering) rendering = std::make_unique<Rendering>(bytes);
    return *rendering;
}

HostPicture Pictures::New(std::span<const uint8_t> bytes) {
    // The handle is a running number in the form of a pointer and must not be dereferenced.
    // Counting up keeps the number of a disposed picture from coming back.
    const auto picture = reinterpret_cast<HostPicture>(++last_number_);
    pictures_[picture].bytes.assign(bytes.begin(), bytes.end());
    return picture;
}

std::span<const uint8_t> Pictures::BytesOf(HostPicture picture) const {
    const auto found = pictures_.find(picture);
    return found == pictures_.end() ? std::span<const uint8_t>() : found->second.bytes;
}

template <class Handler>
void Pictures::AddPictureService(ServiceTable& services, Service service, Handler handler) {
    services.AddWide(service, [this, handler](WideServiceRecord& record) {
        if (const auto found = pictures_.find(HostPicture{record.picture}); found != pictures_.end()) {
            handler(found->second, record);
        } else {
            record.picture = nullptr;
            record.main.error = kServiceFailed;
        }
    });
}

void Pictures::AddServices(ServiceTable& services) {
    using Record = WideServiceRecord;
    services.AddWide(Service::kNewPicture,
                     [this](Record& record) { record.picture = New(BytesGiven(record)); });
    AddPictureService(services, Service::kDisposePicture,
                      [this](Picture&, Record& record) { Dispose(record.picture); });
    for (Service service : {Service::kDuplicatePicture, Service::kCopyPicture}) {
        // `New` inserts into `pictures_` while `picture` refers to one of its elements, so the
        // container must keep references valid when it grows.
        AddPictureService(services, service,
                          [this](Picture& picture, Record& record) { record.picture = New(picture.bytes); });
    }
    AddDataServices(services);

    AddPictureService(services, Service::kGetPictureSize, [](Picture& picture, Record& record) {
        record.main.param1 = picture.Rendered().Size().cx;
        record.main.param2 = picture.Rendered().Size().cy;
    });
    AddPictureService(services, Service::kDrawPicture,
                      [](Picture& picture, Record& record) { Draw(picture.Rendered(), record); });
    services.Add(Service::kPictureToMetafile, ConvertToMetafile);
}

/// Whatever form the plug-in asks for, it gets the bytes as they were given.
void Pictures::AddDataServices(ServiceTable& services) {
    using enum Service;
    using Record = WideServiceRecord;
    for (Service service :
         {kGetPictureStreamData, kGetPictureFieldData, kGetPictureData, kGetPictureTypedData}) {
        AddPictureService(services, service, [](Picture& picture, Record& record) {
            record.main.handle =
                mac::NewHandleFromData(picture.bytes.data(), static_cast<uint32_t>(picture.bytes.size()));
        });
    }
    for (Service service : {kSetPictureStreamData, kSetPictureFieldData}) {
        AddPictureService(services, service, [](Picture& picture, Record& record) {
            const std::span<const uint8_t> bytes = BytesGiven(record);
            // The whole picture is replaced, since a rendering of the old bytes would otherwise
            // still be drawn and measured. The handle stays the same.
            picture = {{bytes.begin(), bytes.end()}, nullptr};
        });
    }

    // Both services take over what they are given.
    services.AddWide(kNewPictureFromPict, [this](Record& record) {
        // The lock below is a temporary that ends with its statement, before `pict` goes out of
        // scope.
        const mac::OwnedHandle pict(static_cast<mac::Handle>(record.main.handle));
        if (FailUnless(pict != nullptr, record.main))
            record.picture = New(mac::HandleLock(pict.get()).Bytes());
    });
    services.AddWide(kNewPictureFromMetafile, [this](Record& record) {
        const auto metafile = static_cast<HENHMETAFILE>(record.pointer);
        if (!FailUnless(metafile, record.main)) return;
        // The bits are stored before the metafile is deleted, as they cannot be read from it
        // afterwards.
        record.picture = New(BitsOfMetafile(metafile));
        ::DeleteEnhMetaFile(metafile);
    });
}

}  // namespace devhost
