// Flags of all countries: small enamel plates with a brass rim, simplified so that they are readable at text size.
#include "art/workshop.h"

namespace art {
namespace {

// A flag by its country code. Its look is a list of shapes, from back to front: a letter for the shape, then its
// colour, here X. "=AB" is the look of another country.
//
//   hXYZ vXYZ   stripes, from top to bottom or from the hoist to the fly
//   iX IX       a narrow or wide stripe at the hoist
//   qX QX JX    the upper quarter at the hoist, the upper one at the fly, the lower one at the hoist
//   BX          a field within a border
//   DX dX       the half below a diagonal that rises or falls
//   HX          triangles at the hoist and the fly
//   RX          a lozenge
//   +X nX mX    a centred cross, a Nordic cross, and a thinner Nordic cross
//   |X          the upright of a centred cross
//   /X \X xX    a diagonal band that rises or falls, and both
//   tX AX       a triangle at the hoist, a hill
//   u           the Union Jack in the quarter at the hoist
//   *X oX )X eX pX LX   a star, disc, crescent, coat of arms, small cross or leaf
//
// The shapes of the last row may have two digits: the position as on a number pad (default 5), and the size. For
// + / \ x t and A, a digit is the size.
struct Flag {
  // The words of a look stand one space apart, since Lay reads the first character of each and
  // cannot take an empty one. In "hw or56" a white field comes first, then 'o' a disc, 'r' in red,
  // 5 in the middle, 6 its size.
  const char *code, *look;
};
// Later words cover earlier ones, so nested shapes go from large to small: in "ty6 tk5" the black
// triangle would be hidden if it came first. The code after an "=" needs a row of its own, and
// aliases must not lead back to themselves, as LookOf follows them by recursion.
constexpr Flag Flags[] = {{"AF", "vkrg ew"},
                          {"AX", "hb ny mr"},
                          {"AL", "hr ek56"},
                          {"DZ", "vgw )r *r52"},
                          {"AS", "hn tw em4"},
                          {"AD", "vbyr ed"},
                          {"AO", "hrk *y"},
                          {"AI", "hn u ew6"},
                          {"AQ", "hn ow56"},
                          {"AG", "hkbw *y8 tr"},
                          {"AR", "hsws oy53"},
                          {"AM", "hrbo"},
                          {"AW", "hsssysys *r73"},
                          {"AU", "hn u *w14 *w63 *w92"},
                          {"AT", "hrwr"},
                          {"AZ", "hbrg )w53"},
                          {"BS", "hcyc tk"},
                          {"BH", "vwrr"},
                          {"BD", "hg or56"},
                          {"BB", "vnyn ek"},
                          {"BY", "hrrg iw"},
                          {"BE", "vkyr"},
                          {"BZ", "hrnnnnr ow56"},
                          {"BJ", "hyr Ig"},
                          {"BM", "hr u ew6"},
                          {"BT", "hy Do ew56"},
                          {"BO", "hryg"},
                          {"BA", "hn ty"},
                          {"BW", "hssswkkwsss"},
                          {"BV", "=NO"},
                          {"BR", "hg Ry on"},
                          {"IO", "hbwbwbw u"},
                          {"VG", "hn u eg6"},
                          {"BN", "hy \\w5 \\k2 er"},
                          {"BG", "hwgr"},
                          {"BF", "hrg *y"},
                          {"BI", "hrg xw3 ow"},
                          {"KH", "hbrrb ew"},
                          {"CM", "vgry *y53"},
                          {"CA", "vrwwr Lr56"},
                          {"CV", "hbbbbwrwbb *y12"},
                          {"KY", "hn u es6"},
                          {"CF", "hbwgy |r *y73"},
                          {"TD", "vnyr"},
                          {"CL", "hwr qn *w73"},
                          {"CN", "hr *y75 *y82"},
                          {"CX", "hg Db oy53"},
                          {"CC", "hg oy74 )y5 *y62"},
                          {"CO", "hyybr"},
                          {"KM", "hywrb tg )w43"},
                          {"CG", "hg Dr /y4"},
                          {"CD", "hs /y5 /r3 *y73"},
                          {"CK", "hn u ow66"},
                          {"CR", "hbwrrwb"},
                          {"CI", "vowg"},
                          {"HR", "hrwb er55"},
                          {"CU", "hbwbwb tr *w43"},
                          {"CY", "hw oo55 eg22"},
                          {"CZ", "hwr tb"},
                          {"DK", "hr nw"},
                          {"DJ", "hsg tw *r43"},
                          {"DM", "hg +y4 +w2 or55"},
                          {"DO", "hb Qr Jr +w3"},
                          {"EC", "hyybr em"},
                          {"EG", "hrwk ey53"},
                          {"SV", "hbwb ey53"},
                          {"GQ", "hgwr ts eg53"},
                          {"ER", "hgb tr9 oy43"},
                          {"EE", "hbkw"},
                          {"ET", "hgyr ob55 *y53"},
                          {"FK", "hn u ew66"},
                          {"FO", "hw nb mr"},
                          {"FJ", "hs u ew66"},
                          {"FI", "hw nb"},
                          {"FR", "vbwr"},
                          {"GF", "=FR"},
                          {"PF", "hrwwr oo54"},
                          {"TF", "=FR"},
                          {"GA", "hgyb"},
                          {"GM", "hrrwbbwgg"},
                          {"GE", "hw +r2 pr72 pr92 pr12 pr32"},
                          {"DE", "hkry"},
                          {"GH", "hryg *k53"},
                          {"GI", "hwwr er55"},
                          {"GR", "hbwbwbwbwb qb pw74"},
                          {"GL", "hwr or44"},
                          {"GD", "hr By Dg or54 *y53"},
                          {"GP", "=FR"},
                          {"GU", "hr Bn es55"},
                          {"GT", "vsws eg53"},
                          {"GG", "hw +r4 +y2"},
                          {"GN", "vryg"},
                          {"GW", "hyg Ir *k43"},
                          {"GY", "hg ty9 tk6 tr5"},
                          {"HT", "hbr ew53"},
                          {"HM", "=AU"},
                          {"HN", "hbwb *b53"},
                          {"HK", "hr *w56"},
                          {"HU", "hrwg"},
                          {"IS", "hb nw mr"},
                          {"IN", "howg on53"},
                          {"ID", "hrw"},
                          {"IR", "hgwr *r53"},
                          {"IQ", "hrwk eg52"},
                          {"IE", "vgwo"},
                          {"IM", "hr ew55"},
                          {"IL", "hwbwwwbw *b54"},
                          {"IT", "vgwr"},
                          {"JM", "hg Hk xy3"},
                          {"JP", "hw or56"},
                          {"JE", "hw xr2 ey82"},
                          {"JO", "hkwg tr *w43"},
                          {"KZ", "hs oy55 iy"},
                          {"KE", "hkkwrrwgg ew55"},
                          {"KI", "hrrwbwb oy54"},
                          {"KW", "hgwr tk5"},
                          {"KG", "hr oy56"},
                          {"LA", "hrbbr ow54"},
                          {"LV", "hddwdd"},
                          {"LB", "hrwwr Lg55"},
                          {"LS", "hbwg ek53"},
                          {"LR", "hrwrwrwrwr qb *w73"},
                          {"LY", "hrkkg )w53"},
                          {"LI", "hbr ey73"},
                          {"LT", "hygr"},
                          {"LU", "hrws"},
                          {"MO", "hg *w56"},
                          {"MK", "hr xy3 oy55"},
                          {"MG", "hrg Iw"},
                          {"MW", "hkrg or83"},
                          {"MY", "hrwrwrwrw qn )y73 *y82"},
                          {"MV", "hr Bg )w55"},
                          {"ML", "vgyr"},
                          {"MT", "vwr ea73"},
                          {"MH", "hn /o5 /w2 *w73"},
                          {"MQ", "=FR"},
                          {"MR", "hrggggr )y55"},
                          {"MU", "hrbyg"},
                          {"YT", "=FR"},
                          {"MX", "vgwr em54"},
                          {"FM", "hs *w82 *w42 *w62 *w22"},
                          {"MD", "vbyr em54"},
                          {"MC", "hrw"},
                          {"MN", "vrbr ey43"},
                          {"ME", "hy Br ey55"},
                          {"MS", "hn u ek65"},
                          {"MA", "hr *g55"},
                          {"MZ", "hgwkwy tr *y43"},
                          {"MM", "hygr *w57"},
                          {"NA", "hb Dg /w5 /r3 oy73"},
                          {"NR", "hnnnynnn *w13"},
                          {"NP", "hw tr9 ow44"},
                          {"NL", "hrwb"},
                          {"AN", "hwbw |r *w53"},
                          {"NC", "hbrg oy45"},
                          {"NZ", "hn u *r63 *r92 *r32"},
                          {"NI", "hbwb og53"},
                          {"NE", "howg oo53"},
                          {"NG", "vgwg"},
                          {"NU", "hy u"},
                          {"NF", "vgwwg Lg55"},
                          {"KP", "hbwrrrrwb ow45 *r43"},
                          {"MP", "hb oa55 *w54"},
                          {"NO", "hr nw mb"},
                          {"OM", "hwrg ir"},
                          {"PK", "hg iw )w55 *w92"},
                          {"PW", "hs oy56"},
                          {"PS", "hkwg tr"},
                          {"PA", "hw Qr Jb *b73 *r33"},
                          {"PG", "hr dk *w13 ey93"},
                          {"PY", "hrwb ey53"},
                          {"PE", "vrwr"},
                          {"PH", "hbr tw oy43"},
                          {"PN", "hn u ey65"},
                          {"PL", "hwr"},
                          {"PT", "vggrrr ey44"},
                          {"PR", "hrwrwr tb *w43"},
                          {"QA", "vwddd"},
                          {"RE", "=FR"},
                          {"RO", "vbyr"},
                          {"RU", "hwbr"},
                          {"RW", "hssyg oy93"},
                          {"BL", "=FR"},
                          {"SH", "hn u eo65"},
                          {"KN", "hg Dr /y5 /k3 *w53"},
                          {"LC", "hs Ak6 Ay4"},
                          {"MF", "=FR"},
                          {"PM", "=FR"},
                          {"VC", "vbyyg *g54"},
                          {"WS", "hr qn *w73"},
                          {"SM", "hws ey54"},
                          {"ST", "hgyyg tr *k52 *k62"},
                          {"SA", "hg ew55"},
                          {"SN", "vgyr *g53"},
                          {"RS", "hrbw ew44"},
                          {"SC", "vbyrwg"},
                          {"SL", "hgwb"},
                          {"SG", "hrw )w73"},
                          {"SK", "hwbr er45"},
                          {"SI", "hwbr es73"},
                          {"SB", "hb Dg /y2 *w73"},
                          {"SO", "hs *w55"},
                          {"ZA", "hrrwggwbb tg8 ty6 tk5"},
                          {"KR", "hw ob55 )r55"},
                          {"SS", "hkkwrrwgg tb *y43"},
                          {"ES", "hryyr er43"},
                          {"LK", "vgoddd ey64"},
                          {"SD", "hrwk tg"},
                          {"SR", "hggwrrwgg *y54"},
                          {"SJ", "=NO"},
                          {"SZ", "hbyrrrryb ew54"},
                          {"SE", "hb ny"},
                          {"CH", "hr pw56"},
                          {"SY", "hgwk *r42 *r52 *r62"},
                          {"TW", "=CN"},
                          {"TJ", "hrwwg ey53"},
                          {"TZ", "hg Db /y5 /k3"},
                          {"TH", "hrwbbwr"},
                          {"TL", "hr ty7 tk5 *w43"},
                          {"TG", "hgygyg qr *w73"},
                          {"TK", "hn )y56 *w72"},
                          {"TO", "hr qw pr73"},
                          {"TT", "hr \\w5 \\k3"},
                          {"TN", "hr ow56 )r54"},
                          {"TR", "hr )w45 *w53"},
                          {"TM", "hg Id )w63"},
                          {"TC", "hn u eo66"},
                          {"TV", "hs u *y62 *y92 *y32"},
                          {"UG", "hkyrkyr ow54"},
                          {"UA", "hby"},
                          {"AE", "hgwk ir"},
                          {"GB", "hn xw3 xr1 +w4 +r2"},
                          {"US", "hrwrwrwrwr qn *w73"},
                          {"UM", "=US"},
                          {"VI", "hw ey56"},
                          {"UY", "hwbwbwbwbw qw oy74"},
                          {"UZ", "hssrwwrgg )w73"},
                          {"VU", "hrg ty6 tk5"},
                          {"VA", "vyw ey64"},
                          {"VE", "hybr *w53"},
                          {"VN", "hr *y56"},
                          {"WF", "=FR"},
                          {"EH", "hkwg tr )r53"},
                          {"YE", "hrwk"},
                          {"ZM", "vggggrko"},
                          {"ZW", "hgyrkryg tw *r43"}};

// The plate is centred on the origin and spans -0.75 to 0.75 by -0.52 to 0.52. Band needs Foot to
// equal -Top, because it flips a diagonal with a mere sign.
constexpr float Wide = 1.5f, High = 1.04f, Left = -Wide / 2, Right = Wide / 2, Top = High / 2, Foot = -High / 2;

Paint PaintOf(char letter) {
  switch (letter) {
    case 'r':
      return Hex(0xD6383C, 160);
    case 'd':
      return Hex(0x98243A, 160);
    case 'b':
      return Hex(0x2F6BCB, 160);
    case 'n':
      return Hex(0x253C86, 160);
    case 's':
      return Hex(0x6DBCEE, 160);
    case 'c':
      return Hex(0x22A2B4, 160);
    case 'k':
      return Hex(0x2F2636, 160);
    case 'y':
      return Hex(0xF9CB45, 160);
    case 'g':
      return Hex(0x2F9450, 160);
    case 'o':
      return Hex(0xF18C34, 160);
    case 'a':
      return Hex(0xAEB6C6, 160);
    case 'm':
      return Hex(0x8A5A3C, 160);
    // White has no case of its own: 'w' ends here, and so does any unlisted letter, without an
    // error.
    default:
      return Hex(0xFFF6E2, 160);
  }
}

// Lays one piece of enamel on another.
class Enameller {
 public:
  explicit Enameller(const std::string& name) : k(name) {
    // One pass lays a long bar and a short one, the next their opposites. The bars begin 0.01
    // inside the enamel (0.51 against 0.52 in height), so no gap shows, and the long ones are 1.64
    // wide, which closes the corners at 0.82.
    for (float s : {-1.f, 1.f})
      k.Box({0, s * (High / 2 + 0.03f), 0}, {Wide + 0.14f, 0.08f, 0.10f}, Brass, 1, 0.2f)
          .Box({s * (Wide / 2 + 0.03f), 0, 0}, {0.08f, High, 0.10f}, Brass, 1, 0.2f);
  }
  void Lay(std::string_view word);
  ModelRef Done() { return Mirrored(k.Done()); }

 private:
  void Field(Vec2 low, Vec2 high, Paint p) {
    // Takes the lower left and upper right corners. The box is centred on z = 0 and twice `depth`
    // thick, so its front face lies at `depth` and its back face as far behind.
    k.Box({(low.x + high.x) / 2, (low.y + high.y) / 2, 0}, {high.x - low.x, high.y - low.y, depth * 2}, p, 1, 0);
  }
  void Cut(std::initializer_list<Vec2> outline, Paint p) { k.Plate({}, outline, depth * 2, p); }
  void Band(float width, bool rises, Paint p) {
    // For a falling band, s = -1 turns Foot into the top edge and Top into the lower one. The
    // outline includes two opposite corners of the plate, so the ends fill them. It takes `width`
    // from the short sides and 1.2 times that from the long ones: "/y5" gives 0.30 and 0.36.
    const float s = rises ? 1.f : -1.f, w = width * 1.2f;
    Cut({{Left, s * Foot},
         {Left, s * (Foot + width)},
         {Right - w, s * Top},
         {Right, s * Top},
         {Right, s * (Top - width)},
         {Left + w, s * Foot}},
        p);
  }
  void Charge(char shape, Vec2 at, float r, Paint p);

  Kit k;
  // Half the thickness of the next piece. It only grows, by at least 0.012 for each word, so a
  // later piece stands out in front of earlier ones and overlapping paints do not share a surface.
  // The first word lies at 0.042, the second at 0.054. Setting it back would let old layers hide
  // new ones.
  float depth = 0.03f;
};

void Enameller::Charge(char shape, Vec2 at, float r, Paint p) {
  // Gives a point by its clock direction: `turn` is a fraction of a full circle, clockwise from
  // the top, and `far` a multiple of r. So point(0.25f, 1) lies r to the right of the centre.
  const auto point = [&](float turn, float far) {
    return Vec2{at.x + std::sin(turn * 6.2832f) * far * r, at.y + std::cos(turn * 6.2832f) * far * r};
  };
  // Ten points alternate between 1.2 r and 0.5 r for the five tips and the notches between them;
  // the disc below uses the same ten directions at one distance.
  if (shape == '*')
    Cut({point(0, 1.2f), point(0.1f, 0.5f), point(0.2f, 1.2f), point(0.3f, 0.5f), point(0.4f, 1.2f), point(0.5f, 0.5f),
         point(0.6f, 1.2f), point(0.7f, 0.5f), point(0.8f, 1.2f), point(0.9f, 0.5f)},
        p);
  if (shape == 'o')
    Cut({point(0, 1), point(0.1f, 1), point(0.2f, 1), point(0.3f, 1), point(0.4f, 1), point(0.5f, 1), point(0.6f, 1),
         point(0.7f, 1), point(0.8f, 1), point(0.9f, 1)},
        p);
  // Six pieces, with `turn` from 0.14 to 0.74. Each spans 0.18 of a turn but they are only 0.12
  // apart, so they overlap and leave no seams. Together they run from 0.36 round the bottom, left
  // and top to 1.14, which leaves the opening on the right, around 0.25.
  if (shape == ')')  // the parts between two circles
    for (float turn = 0.14f; turn < 0.85f; turn += 0.12f) {
      // Moving each point 32% of the way to the rightmost one shrinks the circle from 0.78 r to
      // about 0.53 r and shifts it 0.25 r to the right. The crescent is therefore thickest on the
      // left, about 0.72 r, and thins toward its horns.
      const auto inner = [&](float t) { return Mix(point(t, 0.78f), point(0.25f, 0.78f), 0.32f); };
      Cut({point(turn + 0.22f, 1), point(turn + 0.40f, 1), inner(turn + 0.40f), inner(turn + 0.22f)}, p);
    }
  if (shape == 'e')
    Cut({{at.x - r * 0.8f, at.y + r},
         {at.x + r * 0.8f, at.y + r},
         {at.x + r * 0.8f, at.y - r * 0.2f},
         {at.x, at.y - r * 1.1f},
         {at.x - r * 0.8f, at.y - r * 0.2f}},
        p);
  if (shape == 'p')
    Field({at.x - r, at.y - r * 0.3f}, {at.x + r, at.y + r * 0.3f}, p),
        Field({at.x - r * 0.3f, at.y - r}, {at.x + r * 0.3f, at.y + r}, p);
  // The turns come in pairs that add up to 1, such as 0.06 and 0.94, which makes the leaf
  // symmetrical; move both points of a pair together. The pair at 0.49 and 0.51 is the stem.
  if (shape == 'L')
    Cut({point(0, 1.3f), point(0.06f, 0.6f), point(0.12f, 1.0f), point(0.17f, 0.6f), point(0.24f, 1.15f),
         point(0.33f, 0.6f), point(0.38f, 0.8f), point(0.47f, 0.5f), point(0.49f, 1.1f), point(0.51f, 1.1f),
         point(0.53f, 0.5f), point(0.62f, 0.8f), point(0.67f, 0.6f), point(0.76f, 1.15f), point(0.83f, 0.6f),
         point(0.88f, 1.0f), point(0.94f, 0.6f)},
        p);
}

// Adds one word of a look on top of what is there. Stripes and the Union Jack are handled first
// because they read their words differently: stripes take every further letter as a colour, and
// 'u' has none at all. For the rest, the second character has to be a colour.
void Enameller::Lay(std::string_view word) {
  const char shape = word[0];
  depth += 0.012f;
  if (shape == 'h' || shape == 'v') {
    const float count = float(word.size() - 1);
    // Equal neighbours become one field, so "hrwwr" makes three pieces and not four: red from 0 to
    // 0.25 of the height, white to 0.75, red to 1. Repeating a letter is how a stripe gets wider.
    for (size_t first = 1; first < word.size();) {
      size_t end = first;
      while (end < word.size() && word[end] == word[first]) ++end;
      const float from = float(first - 1) / count, to = float(end - 1) / count;
      if (shape == 'h')
        Field({Left, Top - High * to}, {Right, Top - High * from}, PaintOf(word[first]));
      else
        Field({Left + Wide * from, Foot}, {Left + Wide * to, Top}, PaintOf(word[first]));
      first = end;
    }
    return;
  }
  if (shape == 'u') {
    const Vec2 middle{Left + Wide * 0.24f, Top - High * 0.25f}, half{Wide * 0.24f, High * 0.25f};
    // Each cross raises `depth` itself, so that it covers the diagonals and the red one covers the
    // white. The level stays raised afterwards, which puts the next word, such as a coat of arms,
    // above the whole quarter.
    const auto cross = [&](float thick, Paint p) {
      depth += 0.012f;
      Field({middle.x - half.x, middle.y - thick}, {middle.x + half.x, middle.y + thick}, p);
      Field({middle.x - thick, middle.y - half.y}, {middle.x + thick, middle.y + half.y}, p);
    };
    Field(middle - half, middle + half, PaintOf('n'));
    // One diagonal per pass: s = -1 falls from the upper left, s = 1 rises from the lower left. A
    // smaller step of 0.004 lifts them off the blue ground.
    for (float s : {-1.f, 1.f}) {
      const float w = 0.06f;
      depth += 0.004f;
      Cut({{middle.x - half.x, middle.y - s * half.y},
           {middle.x - half.x, middle.y - s * (half.y - w)},
           {middle.x + half.x - w, middle.y + s * half.y},
           {middle.x + half.x, middle.y + s * half.y},
           {middle.x + half.x, middle.y + s * (half.y - w)},
           {middle.x - half.x + w, middle.y - s * half.y}},
          PaintOf('w'));
    }
    // The comma runs the white cross before the red one. With half widths of 0.08 and 0.045, a
    // white edge of 0.035 is left on each side.
    return cross(0.08f, PaintOf('w')), cross(0.045f, PaintOf('r'));
  }
  const Paint p = PaintOf(word[1]);
  // A missing digit falls back to `otherwise`. Digits count by place, so "ew6" means position 6 at
  // the default size, and a size can be given only after a position.
  const auto digit = [&](size_t at, int otherwise) { return word.size() > at ? word[at] - '0' : otherwise; };
  // For the shapes that read it, the first digit is the size. Left out it is 0, which only 't'
  // replaces with a default; bands, hills and centred crosses need one.
  const float size = float(digit(2, 0));
  const auto across = [&](float x, float thick) {
    Field({Left, -thick}, {Right, thick}, p), Field({x - thick, Foot}, {x + thick, Top}, p);
  };
  switch (shape) {
    case 'i':
      return Field({Left, Foot}, {Left + Wide * 0.2f, Top}, p);
    case 'I':
      return Field({Left, Foot}, {Left + Wide * 0.34f, Top}, p);
    case 'B':
      return Field({Left + 0.14f, Foot + 0.14f}, {Right - 0.14f, Top - 0.14f}, p);
    case 'q':
      return Field({Left, 0}, {Left + Wide * 0.44f, Top}, p);
    case 'Q':
      return Field({0, 0}, {Right, Top}, p);
    case 'J':
      return Field({Left, Foot}, {0, 0}, p);
    case 't':
      // The tip lies at a tenth of the width per step: "tr9" reaches 90%, and without a digit it
      // is 60%.
      return Cut({{Left, Top}, {Left + Wide * (size > 0 ? size : 6) * 0.1f, 0}, {Left, Foot}}, p);
    case 'A':
      return Cut({{0, size * 0.07f}, {size * 0.07f, -0.3f}, {-size * 0.07f, -0.3f}}, p);
    case 'R':
      return Cut({{0, Top - 0.08f}, {Right - 0.1f, 0}, {0, Foot + 0.08f}, {Left + 0.1f, 0}}, p);
    case 'D':
      return Cut({{Right, Top}, {Right, Foot}, {Left, Foot}}, p);
    case 'd':
      return Cut({{Left, Top}, {Right, Foot}, {Left, Foot}}, p);
    case 'H':
      return Cut({{Left, Top}, {0, 0}, {Left, Foot}}, p), Cut({{Right, Foot}, {0, 0}, {Right, Top}}, p);
    case '/':
      return Band(size * 0.06f, true, p);
    case '\\':
      return Band(size * 0.06f, false, p);
    case 'x':
      return Band(size * 0.06f, true, p), Band(size * 0.06f, false, p);
    case '+':
      return across(0, size * 0.045f);
    case '|':
      return Field({-0.14f, Foot}, {0.14f, Top}, p);
    case 'n':
      return across(Left + Wide * 0.36f, 0.12f);
    case 'm':
      // This has the same centre as 'n' and under half its width, so "nw mr" leaves white edges of
      // 0.065 around the red.
      return across(Left + Wide * 0.36f, 0.055f);
    default:
      break;
  }
  // Turns the key into a column and a row from -1 to 1. For "*w14", key 1 becomes 0, so column -1
  // and row -1: the star sits at (-0.405, -0.26) with a radius of 0.22. Positions run from 1 to 9;
  // 0 would fall outside this grid.
  const int key = digit(2, 5) - 1;
  Charge(shape, {float(key % 3 - 1) * Wide * 0.27f, float(key / 3 - 1) * High * 0.25f}, float(digit(3, 4)) * 0.055f, p);
}

// Finds the look of a country, following "=AB" to the other row. The result points into the string
// literals of the table, so it stays valid for as long as the makers keep it. An unknown code
// gives an empty look.
std::string_view LookOf(std::string_view code) {
  for (const Flag& flag : Flags)
    if (flag.code == code) return flag.look[0] == '=' ? LookOf(flag.look + 1) : flag.look;
  return {};
}

}  // namespace

// Registers a maker under "Flag " and the code for each row; no plate is built until its maker is
// called. An alias is resolved here, but gets a plate under its own name.
void AddFlags(Makers& all) {
  for (const Flag& flag : Flags) {
    const std::string name = std::string("Flag ") + flag.code;
    // The name is copied into the maker, because the local one is gone after this pass of the
    // loop.
    all[name] = [name, look = LookOf(flag.code)] {
      Enameller plate(name);
      for (size_t from = 0; from < look.size();) {
        // At the last word find gives npos, and min turns that into the end of the text. For "hw
        // or56" the words are 0 to 2 and 3 to 7; then `from` is 8, past the size of 7, and the
        // loop ends.
        const size_t end = std::min(look.find(' ', from), look.size());
        plate.Lay(look.substr(from, end - from)), from = end + 1;
      }
      return plate.Done();
    };
  }
}

}  // namespace art
