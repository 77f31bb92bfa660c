#include "engine/drawing/pages.h"

#include <algorithm>
#include <deque>

namespace {

// Filtering reads half a pixel beyond the picture's border, more when it is shown smaller than it is.
constexpr int kMargin = 2;
constexpr int kLargestShared = Pages::kSize / 2;

// Pictures stand on shelves: a new one goes on the lowest shelf that is high enough and wastes little height.
struct Shelf
{
    int top, height, used;
};
struct Page
{
    Texture texture{Pages::kSize, Pages::kSize};
    std::vector<Shelf> shelves{};
    int bottom = 0; // of the last shelf

    Shelf* Place(int width, int height)
    {
        Shelf* best = nullptr;
        for (Shelf& shelf : shelves)
            if (shelf.height >= height && shelf.height <= height + height / 4 + 4 &&
                shelf.used + width <= Pages::kSize && (!best || shelf.height < best->height))
                best = &shelf;
        if (!best && bottom + height <= Pages::kSize) {
            best = &shelves.emplace_back(Shelf{bottom, height, 0});
            bottom += height;
        }
        return best;
    }
};

// Never freed: pictures are valid for ever.
std::deque<Page>& AllPages()
{
    static auto& pages = *new std::deque<Page>;
    return pages;
}

Pixels WithMargin(const Pixels& pixels)
{
    Pixels wide(pixels.width + 2 * kMargin, pixels.height + 2 * kMargin);
    for (int y = 0; y < wide.height; ++y)
        for (int x = 0; x < wide.width; ++x)
            wide.At(x, y) =
                pixels.At(std::clamp(x - kMargin, 0, pixels.width - 1), std::clamp(y - kMargin, 0, pixels.height - 1));
    return wide;
}

bool FillsBorder(const Pixels& pixels)
{
    constexpr uint32_t kFaint = 64; // as the soft edge of a shape that ends there has it
    const auto visible = [](uint32_t pixel) { return pixel >> 24 > kFaint; };
    for (int x = 0; x < pixels.width; ++x)
        if (visible(pixels.At(x, 0)) || visible(pixels.At(x, pixels.height - 1)))
            return true;
    for (int y = 0; y < pixels.height; ++y)
        if (visible(pixels.At(0, y)) || visible(pixels.At(pixels.width - 1, y)))
            return true;
    return false;
}

} // namespace

Picture Pages::Add(const Pixels& pixels)
{
    if (pixels.width <= 0 || pixels.height <= 0)
        return {};
    if (pixels.width > kLargestShared || pixels.height > kLargestShared)
        return {new Texture(pixels), {{0, 1}, {1, 0}}, FillsBorder(pixels)};

    Pixels wide = WithMargin(pixels);
    Page* page = nullptr;
    Shelf* shelf = nullptr;
    for (Page& candidate : AllPages())
        if ((shelf = candidate.Place(wide.width, wide.height))) {
            page = &candidate;
            break;
        }
    if (!page) {
        page = &AllPages().emplace_back();
        shelf = page->Place(wide.width, wide.height);
    }
    const int left = shelf->used, top = shelf->top;
    shelf->used += wide.width;
    page->texture.Write(left, top, std::move(wide));

    const auto part = [](int at) { return static_cast<float>(at) / kSize; };
    return {&page->texture,
            {{part(left + kMargin), part(top + kMargin + pixels.height)},
             {part(left + kMargin + pixels.width), part(top + kMargin)}},
            FillsBorder(pixels)};
}

const Picture& Pages::White()
{
    static const Picture white = [] {
        Pixels pixels(2, 2);
        std::ranges::fill(pixels.data, 0xFFFFFFFF);
        return Add(pixels);
    }();
    return white;
}
