#pragma once

#include "classroom/ui/media/BKVideoFrame.h"
#include "classroom/ui/media/images.h"
#include "platform/ui/pictures/VideoView.h"

/// Shows frames of full range: black is 0 and white 255.
class BKMovieGLView : public VideoView
{
public:
    using VideoView::VideoView;

    void render(const BKVideoFrame &frame) { showFrame(imageOf(frame, media::Range::Full)); }
    void cleanRender() { showFrame({}); }
};
