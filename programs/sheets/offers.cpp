// The pictures of special offers in each language. They contain their titles.
#include "art/models.h"
#include "engine/object/scenes.h"
#include "engine/text/typesetter.h"
#include "engine/ui/canvas.h"
#include "engine/window/client.h"
#include "programs/sheets/sheet.h"
#include "programs/sheets/sheets.h"
#include "ui/kit/parts.h"

using namespace kit;

namespace {

// The place is the middle of the figure, not its corner, as the pictures are added with a central
// pivot. All measures are in units of the offer, before the enlargement.
struct Standing {
  const char* model;
  Vec2 place, size;  // from the lower left corner
  float yaw = 24;
};
// One translation of an offer. The language becomes part of the file name, and an offer without a
// note leaves it empty.
struct Said {
  const char *language, *title, *text, *note = "";
};
// Needs at least one figure: the glow is placed behind the first, so the main one comes first.
struct OfferPicture {
  const char* name;
  Vec2 size;
  Color top, bottom;
  std::vector<Said> words;
  std::vector<Standing> figures;
};

// Pictures shown at launch fill the popup; the others leave room for the price in the lower left corner.
constexpr Vec2 Tall{644, 560}, Wide{672, 250};

// Built at the first call and kept, so the returned reference stays valid. A further language
// takes just another entry in the words of an offer.
const std::vector<OfferPicture>& Offers() {
  static const std::vector<OfferPicture> all{
      {"golem",
       Tall,
       Rgb(0x8F7AD0),
       Rgb(0xB07C98),
       {{"en", "The mountain wakes", "1 titan, 20 universal cards"},
        {"de", "Der Berg erwacht", "1 Titan, 20 Universalkarten"}},
       {{"TolvarkGolem", {430, 220}, {430, 430}}, {"Wild card 0", {120, 110}, {150, 150}, 12}}},
      {"gift",
       Wide,
       Rgb(0x3F9E98),
       Rgb(0x2C6A7C),
       {{"en", "For you", "200 gold, 15 dust", "Dust becomes copies of your cards"},
        {"de", "Für dich", "200 Gold, 15 Staub", "Aus Staub werden Kopien deiner Karten"}},
       {{"Dust", {580, 120}, {210, 210}}, {"Coins", {430, 90}, {150, 150}, 10}}},
      {"chest",
       Wide,
       Rgb(0xC8604E),
       Rgb(0x8A3A52),
       {{"en", "Full to the brim", "1 golden chest, 500 gold"}, {"de", "Randvoll", "1 Goldtruhe, 500 Gold"}},
       {{"Gilded chest open", {560, 120}, {270, 240}}, {"Coins", {416, 70}, {120, 120}, 10}}},
  };
  return all;
}

}  // namespace

// Saves a picture for each pair of offer and language, each with a client of its own, as the sizes
// differ between offers.
void DrawOffers(const std::string& folder) {
  // The picture gets more pixels, while the layout keeps the units of the offer: 644 by 560
  // becomes 966 by 840.
  constexpr float Sharp = 1.5f;
  for (const OfferPicture& offer : Offers())
    for (const Said& words : offer.words) {
      Client client({.title = "Sheets", .size = offer.size * Sharp, .offscreen = true});
      skin::AddFonts(client.drawer.typesetter.fonts);
      client.engine.scenes.Open("Sheet").Make([&](Site at) {
        auto page = at.Add<Canvas>("Page", {}, offer.size);
        AddPlate(page, All({-12}), MakePlate(Piece(Stuff::Enamel, offer.top, offer.bottom, {0, 0})));
        // A square as high as the offer, centred on the first figure. It is added before the
        // figures, so that they stand in front of it.
        AddPlate(page,
                 {.anchor = Anchor::BottomLeft,
                  .size = {offer.size.y, offer.size.y},
                  .position = offer.figures[0].place,
                  .pivot = Pivot::Center},
                 MakePlate(Glow(Rgb(0xFFF0C8, 0.5f), offer.size.y / 3, offer.size.y / 3)));
        // Portraits are rendered a little larger than they appear, to stay crisp: a size of 430
        // gives 430 * 1.95, about 838 pixels.
        for (const Standing& figure : offer.figures)
          AddPicture(
              page,
              {.anchor = Anchor::BottomLeft, .size = figure.size, .position = figure.place, .pivot = Pivot::Center},
              MakePortrait(art::ModelOf(figure.model),
                           {.yaw = figure.yaw, .pitch = 12, .pixels = figure.size * (Sharp * 1.3f)}));
        AddText(page, {.anchor = Anchor::TopLeft, .size = {480, 50}, .position = {26, -18}, .pivot = Pivot::TopLeft},
                words.title, Left(Title(40)));
        AddText(page, {.anchor = Anchor::TopLeft, .size = {420, 30}, .position = {28, -68}, .pivot = Pivot::TopLeft},
                words.text, Left(Title(23, tint::Gold)));
        AddText(page, {.anchor = Anchor::TopLeft, .size = {330, 30}, .position = {28, -99}, .pivot = Pivot::TopLeft},
                words.note, Left(Words(19)));
      });
      for (int i = 0; i < 3; ++i) client.Step(1.0 / 60);
      // The offer "golem" in English becomes golem_en.png. The folder is given without a slash at
      // its end.
      SaveSheet(folder + "/" + offer.name + "_" + words.language + ".png", client.drawer.Picture(),
                InPicture(client.engine));
    }
}
