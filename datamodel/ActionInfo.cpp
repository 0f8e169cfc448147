#include "datamodel/ActionInfo.h"

namespace Brisk::DataModel::Objects {

void CActionInfo::HoldImage(const Graphics::I2DGraphics* image, DestroyImage destroy) {
    // The same image again only changes hands.
    if (image == image_.get()) image_.release();
    image_ = {image, destroy};
    changeEvent_.Notify();
}

} // namespace Brisk::DataModel::Objects
