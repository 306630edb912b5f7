/*
 * Opens a slide page, has its movie read on another thread and paints it with its transition.
 * OpenFile() checks the bytes and reads the animation, then marks the page as pending and asks for
 * a draw; the next Render() starts the read, and a Render() after its result has come puts the
 * movie in place. Until then the last picture of the previous page is drawn. All that belongs to
 * one page sits in the page member, so CloseFile() drops it by assigning a fresh one, while rect,
 * background and the options stay.
 */
#include "classroom/ui/slides/SwfPlayerImpl.h"

#include "classroom/ui/slides/SlideEffects.h"
#include "classroom/ui/slides/swf/Brushes.h"
#include "platform/pictures/PictureThreads.h"

#include <QFile>
#include <QPainter>

namespace {

using namespace std::string_view_literals;

// The literal must be a string view with its own length, because the header holds a zero byte at
// which a plain C string would end.
constexpr auto jfifHeader = "\xff\xd8\xff\xe0\x00\x10JFIF"sv;

// The page converter signs every slide with a clip of this name.
constexpr auto stampClip = "converter_stamp"sv;

std::optional<std::string> contentOf(const std::string &path)
{
    // No value means that the file could not be opened; an empty file gives an empty string, and
    // the callers tell the two apart.
    QFile file(QString::fromStdString(path));
    return file.open(QIODevice::ReadOnly) ? std::optional(file.readAll().toStdString()) : std::nullopt;
}

std::string_view viewOf(const char *bytes, int length)
{
    return bytes && length > 0 ? std::string_view(bytes, length) : ""sv;
}

}

SwfPlayerBase *CreateSwfPlayer() { return new SwfPlayerImpl; }

// The base has a protected destructor that is not virtual, so the delete has to go through the
// real type.
void ReleaseSwfPlayer(SwfPlayerBase *player) { delete static_cast<SwfPlayerImpl *>(player); }

SwfPlayerImpl::SwfPlayerImpl() { postLoad = 1; }

int SwfPlayerImpl::InitRender()
{
    static int calls = 0;
    SLIDE_LOG(Info, "InitRender (" << ++calls << ")");
    renderReady = true;
    return 1;
}

void SwfPlayerImpl::FreeRender()
{
    SLIDE_LOG(Info, "FreeRender");
    renderReady = false;
}

bool SwfPlayerImpl::isRenderReady() const
{
    if (!renderReady)
        SLIDE_LOG(Error, "Render not ready [ERROR]");
    return renderReady;
}

int SwfPlayerImpl::OpenFile(const char *swf, int swfLength, const char *xml, int xmlLength, std::uint32_t id)
{
    // Runs before the data is looked at, so the previous page is closed even when the new one
    // turns out to be empty or refused.
    if (!beginOpening(id))
        return 0;
    SLIDE_LOG(Info, "OpenFile size(" << swfLength << "), id(" << id << ")");
    if (viewOf(swf, swfLength).empty()) {
        SLIDE_LOG(Info, "swf size = 0 error"); // as with every page whose data is still on its way
        return 0;
    }
    if (!takeBytes(std::string(swf, swfLength)))
        return 0;
    takeAnimation(viewOf(xml, xmlLength), 1);
    return 1;
}

int SwfPlayerImpl::OpenFile(const std::string &swfPath, const std::string &xmlPath, std::uint32_t id)
{
    if (!beginOpening(id))
        return 0;
    SLIDE_LOG(Info, "OpenFile url(" << swfPath << "), id(" << id << ")");
    if (swfPath.empty())
        return 0;
    auto bytes = contentOf(swfPath);
    if (!bytes)
        SLIDE_LOG(Error, "swf open file error");
    if (!bytes || !takeBytes(std::move(*bytes)))
        return 0;
    // Taken from page.bytes because takeBytes() has moved the contents there.
    const auto info = page.imagePage ? swf::MovieDefinition::imageInfo() : swf::MovieInfo::of(page.bytes);
    SLIDE_LOG(Info, "movie_width = (" << info.width() << ") movie_height = (" << info.height() << ")");
    const auto xml = xmlPath.empty() ? std::nullopt : contentOf(xmlPath);
    // The number tells the log why there is no XML: 1 for none given in memory, 2 for an empty
    // file, 3 for one that could not be opened, 4 for no path.
    takeAnimation(xml.value_or(""), xml ? 2 : xmlPath.empty() ? 4 : 3);
    return 1;
}

bool SwfPlayerImpl::beginOpening(std::uint32_t id)
{
    SLIDE_LOG(Info, "");
    SLIDE_LOG(Info, "Tovani slide player, first build");
    if (!isRenderReady())
        return false;
    // The host still waits to hear of the earlier page, so it is told now, while pageId still
    // names that page.
    if (page.parsePending && sink) {
        SLIDE_LOG(Info, "OnOpenComplete id = (" << pageId << ") [Not Parse]");
        sink->OnOpenComplete(this, pageId);
    }
    // The last picture must be taken before CloseFile(), which clears the page, and is handed to
    // the fresh page afterwards.
    Seen before;
    if (page.movieRoot)
        before = {page.movieRoot->display(rect.size(), letterbox), rect};
    else if (page.isLoad) // the pages are turned faster than they are read
        before = page.before;
    CloseFile();
    page.before = std::move(before);
    pageId = id;
    return true;
}

bool SwfPlayerImpl::takeBytes(std::string bytes)
{
    page.imagePage = bytes.starts_with(jfifHeader);
    if (!page.imagePage && textureLimit > 0) {
        // A negative count is refused along with one that reaches the limit. Without a limit the
        // movie is not counted at all.
        if (const int count = swf::MovieDefinition::textureCount(bytes); count < 0 || count >= textureLimit) {
            SLIDE_LOG(Error, "swf textrue count out limit [ERROR]");
            return false;
        }
    }
    page.version = (page.imagePage ? swf::MovieDefinition::imageInfo() : swf::MovieInfo::of(bytes)).version;
    SLIDE_LOG(Info, "version = (" << page.version << ")");
    // Version 0 is refused before the bytes are stored and before takeAnimation() could set
    // isLoad, so the page stays closed.
    if (page.version == 0) {
        SLIDE_LOG(Error, "swf version error");
        return false;
    }
    page.bytes = std::move(bytes);
    return true;
}

void SwfPlayerImpl::takeAnimation(std::string_view xml, int reasonIfEmpty)
{
    if (xml.empty()) {
        SLIDE_LOG(Info, "XML no date (" << reasonIfEmpty << ")");
    } else {
        SLIDE_LOG(Info, "Parse XML... ");
        page.animation = SlideAnimation::read(xml);
    }
    logAnimation();
    // The movie is not read here; Render() sees parsePending and starts that. An empty XML leaves
    // an animation without steps, and the page opens all the same.
    page.parsePending = page.isLoad = true;
    if (sink)
        sink->NeedDraw(this);
}

void SwfPlayerImpl::logAnimation() const
{
    const SlideAnimation &animation = page.animation;
    // Goes one beyond the page at both ends, where both maps give -1.
    for (int i = -1; i <= animation.lastStep() + 1; ++i)
        SLIDE_LOG(Func,
                  "mapFrame[" << i << "] - Prev(" << animation.prevMap(i) << ") Next(" << animation.nextMap(i) << ") ");
    if (animation.pageTransitionKind)
        SLIDE_LOG(Info, "XML RootItem type(" << animation.pageTransitionType << ") ");
    else
        SLIDE_LOG(Info, "XML no define RootItem");
    if (animation.steps.empty())
        SLIDE_LOG(Info, "XML no define ClipItem");
    for (int i = 0; const SlideAnimation::Step &step : animation.steps) {
        SLIDE_LOG(Func,
                  "XML ClipItem(" << i << ") name(" << step.MovieClip << ") type(" << step.Type << ") dir("
                                  << step.Direction << ") visibleWhenLoad(" << step.visibleWhenLoad << ")");
        ++i;
    }
}

void SwfPlayerImpl::CloseFile()
{
    SLIDE_LOG(Info, "CloseFile isLoad=(" << page.isLoad << ")");
    CallKillTimer();
    // This also destroys page.reading, the object that the result of a running read is bound to.
    page = {};
    if (sink)
        sink->NeedDraw(this);
}

int SwfPlayerImpl::ReOpenFile()
{
    SLIDE_LOG(Info, "ReOpenFile ");
    if (!isRenderReady())
        return 0;
    // Just a mark; the next Render() goes back to the current step.
    page.reopenPending = page.isLoad;
    if (!page.isLoad)
        SLIDE_LOG(Warn, "ReOpenFile Error (First Open) ");
    else if (sink)
        sink->NeedDraw(this);
    return 1;
}

void SwfPlayerImpl::SetRect(float x, float y, float width, float height)
{
    // Limits the value before the conversion, since a float outside the range of int has no
    // defined result. fmax turns a NaN into -16384, and fractions are cut off: 10.9 becomes 10.
    const auto whole = [](float value) { return int(std::fmin(std::fmax(value, -16384), 16384)); };
    rect = {whole(x), whole(y), whole(width), whole(height)};
}

void SwfPlayerImpl::SetBackgroundColor(int red, int green, int blue)
{
    background = qRgb(red, green, blue);
    if (page.movieRoot)
        page.movieRoot->setBackgroundColour(background);
}

void SwfPlayerImpl::Render(QPainter &painter)
{
    if (!isRenderReady())
        return;
    // Comes before any return below, so even a page that is held back leaves a clean background.
    painter.fillRect(painter.window(), background);
    createPendingMovie();
    if (page.movieRoot && page.animation.pageTransitionKind && page.tick <= 1 && page.currentStep == 0)
        return; // the page must not flash up before its transition
    // The host gets begin and end as a pair around the movie; the return above skips both. The
    // cover is painted after the pair.
    if (sink)
        sink->OnBeginDraw(this);
    drawMovie(painter);
    if (sink)
        sink->OnEndDraw(this);
    drawCover(painter);
}

void SwfPlayerImpl::createPendingMovie()
{
    // The mark is cleared even without a movie, because a page still being read is shown once it
    // arrives.
    if (std::exchange(page.reopenPending, false) && page.movieRoot) {
        SLIDE_LOG(Info, "Parse SWF (ReOpen)...");
        return GotoAnimation(page.currentStep, false);
    }
    // page.reading stays set after the result has come, so neither a draw during the read nor one
    // after a failure starts it again; the bytes have been moved away by then.
    if (page.parsePending && !page.reading)
        readMovie();
    if (!page.read)
        return;
    // From here on the movie is drawn itself, so the previous page's picture can go.
    page.movieRoot = std::exchange(page.read, nullptr);
    page.before = {};
    showClips(0, 0);
    page.parsePending = false;
    if (sink) {
        SLIDE_LOG(Info, "OnOpenComplete id = (" << pageId << ")");
        sink->OnOpenComplete(this, pageId);
    }
    // Tested after OnOpenComplete(), so that a page already on a later step is not sent back to
    // the start.
    if (page.currentStep == 0) {
        AutoTrigger(false);
        GotoAnimation(0, true);
    }
}

// A scanned page takes some tenths of a second to read, and again to bring to the size that is shown.
void SwfPlayerImpl::readMovie()
{
    SLIDE_LOG(Info, "Parse SWF...");
    using Root = std::shared_ptr<swf::MovieRoot>;
    using Result = std::variant<Root, std::string>;
    // The job gets its own copies of size and options and takes the bytes over, so it touches
    // nothing of the player while on the other thread. The shared pointer lets the lambda be
    // copied without copying the bytes.
    const auto read = [bytes = std::make_shared<std::string>(std::move(page.bytes)), isPicture = page.imagePage,
                       size = rect.size(), letterbox = letterbox]() -> Result {
        auto movie = isPicture ? swf::MovieDefinition::ofImage(*bytes) : swf::MovieDefinition::read(*bytes);
        if (const auto *why = std::get_if<std::string>(&movie))
            return *why;
        const auto root = std::make_shared<swf::MovieRoot>(std::move(std::get<0>(movie)));
        // Hidden before the first display(), or the picture prepared there would contain the
        // stamp.
        root->setVisible(stampClip, false);
        (void)root->display(size, letterbox);
        return root;
    };
    page.reading = std::make_unique<QObject>();
    onPictureThread(read, page.reading.get(), [this](const Result &result) {
        const auto *root = std::get_if<Root>(&result);
        // There are two kinds of failure: a string means that there is no movie, while a movie may
        // carry a failure of its own. The second is logged too, but its root is still used.
        if (const std::string why = root ? (*root)->failure() : std::get<std::string>(result); !why.empty())
            SLIDE_LOG(Error, "the page cannot be shown: " << why);
        page.unfit = !root;
        if (root)
            page.read = *root;
        else
            page.before = {};
        // The result is only stored here; the draw asked for lets createPendingMovie() take it
        // over, or paints without the old page after a failure.
        if (sink)
            sink->NeedDraw(this);
    });
}

void SwfPlayerImpl::drawMovie(QPainter &painter)
{
    if (!page.isLoad || rect.isEmpty())
        return;
    const auto draw = [&](const Seen &seen) {
        // The place is in device pixels but the painter counts in logical ones: at a ratio of 2, a
        // place at (100, 50) is drawn at (50, 25).
        const double ratio = painter.device()->devicePixelRatioF();
        painter.drawImage(QRectF(QPointF(seen.place.topLeft()) / ratio, QSizeF(seen.place.size()) / ratio),
                          seen.picture);
    };
    // The old picture keeps the place it was taken with, even if rect has changed since.
    if (!page.movieRoot)
        return draw(page.before);
    // Compared before and after display(), so a failure that arises while drawing is logged once
    // and not with every frame.
    const bool wasFit = page.movieRoot->failure().empty();
    draw({page.movieRoot->display(rect.size(), letterbox), rect});
    if (wasFit && !page.movieRoot->failure().empty())
        SLIDE_LOG(Error, "the page cannot be shown: " << page.movieRoot->failure());
}

void SwfPlayerImpl::drawCover(QPainter &painter) const
{
    if (!page.movieRoot || !page.pageTransitionActive)
        return;
    // The movie's frame as it lies within rect, so the cover spares the margins around a movie
    // that keeps its proportions.
    const QRectF frame = page.movieRoot->projection(rect.size(), letterbox).mapRect(page.movieRoot->info().frame);
    const double ratio = painter.device()->devicePixelRatioF();
    painter.save();
    // Scaling first lets the translation and the strips be given in device pixels, matching the
    // image drawn by drawMovie().
    painter.scale(1 / ratio, 1 / ratio);
    painter.translate(rect.topLeft());
    swf::fillStrips(painter, slides::pageCover(page.animation.pageTransitionKind, frame, page.progress, page.tick),
                    QColor(background));
    painter.restore();
}
