/*
 * Paints 320 by 180 scenes as functions over a Pen and hands them out by name through All. A scene
 * starts with Sky, which frames and fills the canvas, then works from the distance to the
 * foreground, so later strokes cover earlier ones and the order of a chain is its depth order.
 * Props such as Peak, Tree and Storey are drawn around their own origin and set in place through
 * Each, whose tuples read x, y, scale and turn. Keep runs a whole scene as its backdrop and builds
 * a castle over it. The origin is the centre of the canvas, with y growing downward.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>A small painting of each kind of place, in its own palette, for choosing a stage.</summary>
internal static partial class Vistas
{
    /// <summary>
    /// The scenes write the canvas edges as plain numbers, -160 to 160 across and -90 to 90 down.
    /// Changing these constants alone would resize the sky but leave the painted ground as it was.
    /// </summary>
    public const int Width = 320;
    public const int Height = 180;

    /// <summary>
    /// Runs from (-160, -90) to (160, 90). Both sizes are even, so the integer halving loses
    /// nothing; an odd size would put the box half a unit off centre.
    /// </summary>
    private static readonly Outline Canvas = Box(-Width / 2, -Height / 2, Width, Height);

    /// <summary>
    /// Builds a new set on each read, and nothing is painted until a recipe is run. The keeps share
    /// one painter and differ in landscape, stone and roof, so an edit to Fields, Glacier or
    /// EmberLands also changes picture_keep_1, picture_keep_2 or picture_keep_3. The free fights
    /// share Ring in the same way; the first passes no emblem, and the others pass a method that
    /// draws one.
    /// </summary>
    public static Recipes All =>
        new()
        {
            ["picture_fields"] = Fields,
            ["picture_hollow"] = Hollow,
            ["picture_camp"] = GoblinCamp,
            ["picture_mill"] = BurntMill,
            ["picture_wood"] = WebbedWood,
            ["picture_stones"] = StandingStones,
            ["picture_ring"] = OgresRing,
            ["picture_valour"] = FieldOfValour,
            ["picture_battlefield"] = Battlefield,
            ["picture_ice"] = Glacier,
            ["picture_ember"] = EmberLands,
            ["picture_dungeon"] = Dungeon,
            ["picture_tower"] = Tower,
            ["picture_keep_1"] = pen => Keep(pen, Fields, 0xE0D4B8, 0x9C948C, 0x3C66B0),
            ["picture_keep_2"] = pen => Keep(pen, Glacier, 0x9CACCC, 0x566890, 0xC04048),
            ["picture_keep_3"] = pen => Keep(pen, EmberLands, 0x7C6C88, 0x342A48, 0xB82830),
            ["picture_keep_4"] = pen => Keep(pen, StormHeath, 0x8C9CBC, 0x44506C, 0xE0A028),
            ["picture_keep_5"] = pen => Keep(pen, LongNight, 0x7078B0, 0x2C3060, 0x7C3CA8),
            ["picture_keep_6"] = pen => Keep(pen, WyrmsRest, 0xC8A488, 0x6C4438, 0x287C6C),
            ["picture_free_fight"] = pen =>
                Ring(pen, [0x5C9CDC, 0xBCDCEC, 0xF0F0D0, 0xF0F0D0], 0x84B060, 0xE04C3C, 0x3C78D0),
            ["picture_free_fight_1"] = pen =>
                Ring(pen, [0xD88458, 0xF0C088, 0xFFE8B8, 0xFFE8B8], 0xB89C58, 0xB8683C, 0x6C4428, Shield),
            ["picture_free_fight_2"] = pen =>
                Ring(pen, [0x40508C, 0x8CA0CC, 0xD8E0F0, 0xD8E0F0], 0x7C98A8, 0xC8D4E8, 0x5C74A8, Cup),
            ["picture_free_fight_3"] = pen =>
                Ring(pen, [0x2C1850, 0x843C74, 0xF0985C, 0xF0985C], 0x8C5C6C, 0xFFC840, 0xA02C5C, Crown),
        };

    /// <summary>
    /// Nearness is shown by place and size together: the trees go from scale 0.4 at y 20 to 1.55 at
    /// y 72, listed far to near so that a closer one would cover a farther one. The windmill comes
    /// after the hill it stands on and before the next field, which may then overlap its foot. This
    /// scene is also the backdrop of the first keep, whose castle hides much of the middle.
    /// </summary>
    private static void Fields(Pen pen) =>
        pen.Sky(0x7FB8E6, 0xCFE0EA, 0xFFF0CC, 0xFFF0CC)
            .Halo(-95, -55, 80, 0xFFF6D8)
            .Flat(Circle(-95, -55, 13), 0xFFFBEA)
            .Each(cloud => cloud.Cloud(White), (-30, -52, 1, 0), (105, -62, 1.3f, 0), (-140, -28, 0.7f, 0))
            .Each(
                peak => peak.Peak(0xA9C0D8, 0x8CA4C6, 0xEEF4FA),
                (20, 12, 0.8f, 0),
                (85, 12, 1, 0),
                (145, 12, 0.7f, 0)
            )
            .Wash("M-160 2Q-100 -22 -30 2Q60 20 160 0V90H-160Z", 0xA8C488, 0x7FA25C)
            .Each(Windmill, (-78, -6, 1, 0))
            .Wash("M-160 34Q-70 10 10 20Q90 2 160 20V90H-160Z", 0xC2CE6E, 0xA3B65C, 0x6F9246)
            .Wash("M8 20C-24 34 34 42 -50 90H40C70 46 -2 36 16 19Z", 0xF0E0B4, 0xD2B480)
            .Each(
                Tree,
                (48, 20, 0.4f, 0),
                (-34, 26, 0.45f, 0),
                (76, 28, 0.6f, 0),
                (-128, 66, 1.3f, 0),
                (124, 72, 1.55f, 0)
            )
            .Each(
                stone => stone.Boulder(0xC8C4B8, 0x8C8C94),
                (-72, 68, 0.9f, 0),
                (68, 78, 0.7f, 0),
                (-56, 73, 0.45f, 0)
            )
            .Wash("M-160 74Q-110 72 -70 90H-160ZM160 76Q110 78 84 90H160Z", 0x5C8440, 0x3C6236)
            .Rivets(0xFFF4DA, (-92, 50), (-84, 55), (-40, 48), (62, 56), (72, 50), (86, 62), (-100, 78));

    /// <summary>
    /// The boulders follow the great blade because the middle one, reaching from about y -2 to 8,
    /// hides the tip at y 2 and makes the sword look driven into the hill. The flagpoles are drawn
    /// through Both, which mirrors them, but the flags are placed one by one at x 64, 112, -64 and
    /// -112. Put inside Both, the left-hand flags would stream the other way, against the same
    /// wind.
    /// </summary>
    private static void FieldOfValour(Pen pen) =>
        pen.Sky(0x7C90D0, 0xE0B8C4, 0xFFE4C4, 0xFFE4C4)
            .Halo(0, -8, 100, 0xFFF0D0, 0.8f)
            .Each(cloud => cloud.Cloud(White), (-108, -58, 1.1f, 0), (112, -64, 1.3f, 0))
            .Each(
                peak => peak.Peak(0xB0A4C8, 0x9488B4, 0xF0DCDC),
                (-96, 16, 0.9f, 0),
                (100, 16, 1, 0),
                (56, 16, 0.6f, 0)
            )
            .Wash("M-160 18Q-60 8 -30 -2Q0 -14 30 -2Q60 8 160 18V90H-160Z", 0xA8BC74, 0x7C9C54, 0x4C7040)
            .Wash("M-7 -8V-50H7V-8L0 2Z", 0xE4E8F4, 0x8C98B4)
            .Flat("M0 -50H7V-8L0 2Z", 0x5C6888, 0.5f)
            .Wash("M-22 -56H22V-50H-22Z", 0xFFD766, 0xB8641B)
            .Line("M0 -56V-72", 0x6C3C22, 5)
            .Flat(Circle(0, -75, 5), 0xF3A62E)
            .Each(stone => stone.Boulder(0xB8B0A8, 0x787480), (-16, 4, 0.5f, 0), (15, 5, 0.55f, 0), (0, 8, 0.6f, 0))
            .Both(side => side.Line("M64 34V-48", 0x61432E, 3).Line("M112 58V-40", 0x61432E, 3.6f))
            .Each(Flag, (64, -46, 1, 0), (112, -38, 1.2f, 0), (-64, -46, 1, 0), (-112, -38, 1.2f, 0))
            .Wash("M-10 14H10C34 40 10 60 30 90H-46C-8 64 -26 40 -10 14Z", 0xD8C498, 0x9C8460)
            .Each(
                OldSword,
                (-40, 34, 0.7f, -6),
                (40, 34, 0.7f, 7),
                (-58, 52, 0.9f, 5),
                (60, 54, 0.9f, -4),
                (-88, 78, 1.2f, -8),
                (88, 80, 1.2f, 9)
            )
            .Each(
                Poppy,
                (-132, 46, 0.8f, 0),
                (-146, 66, 1.1f, 0),
                (-118, 70, 1, 0),
                (-64, 78, 1.1f, 0),
                (-30, 58, 0.7f, 0),
                (34, 64, 0.8f, 0),
                (66, 82, 1.1f, 0),
                (118, 72, 1, 0),
                (140, 60, 0.9f, 0),
                (150, 80, 1.2f, 0),
                (-76, 40, 0.6f, 0),
                (84, 42, 0.6f, 0)
            );

    /// <summary>
    /// The origin is the corner that touches the pole, so a flag is placed by its pole's x and a y
    /// just below the pole's top: the pole ending at -48 carries its flag at -46.
    /// </summary>
    private static void Flag(Pen pen) =>
        pen.Wash("M0 0Q12 -5 22 0Q32 4 42 -1L35 6 42 13Q32 18 22 14Q12 10 0 15Z", 0xE84838, 0x9C1C24);

    /// <summary>
    /// The origin is at ground level: the blade rises from there and the hilt sits above it, so the
    /// sword stands point down. A turn in the placing tuple leans it about the point where it
    /// enters the ground.
    /// </summary>
    private static void OldSword(Pen pen) =>
        pen.Flat("M-2.4 0V-24H2.4V0L0 4Z", 0xC8CCD8).Line("M-7 -24H7", 0x8C6238, 3).Line("M0 -24V-33", 0x4C3424, 2.4f);

    /// <summary>
    /// The origin is the centre of the bloom and the stem hangs 10 units below it, unlike the props
    /// that are placed by their foot.
    /// </summary>
    private static void Poppy(Pen pen) =>
        pen.Line("M0 0V10", 0x3C6236, 1.6f)
            .Flat(Circle(-2, 0, 4.4f), 0xD02820)
            .Flat(Circle(2.4f, -0.6f, 4), 0xF04838)
            .Flat(Circle(0, 0, 1.5f), 0x2C1C20);

    /// <summary>
    /// The two armies use one tent painter with their own colours, at matching places left and
    /// right: -96 and 96 far off at scale 0.6, -126 and 126 close up at 1.15. The pale disc goes in
    /// before the dark figure so that it lights the outline from behind; the halo, core and two
    /// small eyes must come after the figure or its body would cover them.
    /// </summary>
    private static void Battlefield(Pen pen) =>
        pen.Sky(0x4A4C88, 0xC8808C, 0xFFC880, 0xFFC880)
            .Halo(0, -14, 100, 0xFFF0C0)
            .Each(cloud => cloud.Cloud(0x8C6488), (-100, -62, 1.3f, 0), (108, -54, 1.1f, 0))
            .Each(
                peak => peak.Peak(0x9C7C9C, 0x7C648C, 0xE8C4B8),
                (-120, 16, 0.9f, 0),
                (-64, 16, 0.6f, 0),
                (116, 16, 1, 0)
            )
            .Wash("M-160 14Q0 2 160 14V90H-160Z", 0xB0A05C, 0x7C8444, 0x4C5C34)
            .Wash("M-160 58Q0 16 160 58V78Q0 40 -160 78Z", 0xD8BC88, 0xA8885C)
            .Wash(Oval(0, 38, 58, 15), 0xC8BCA8, 0x8C8480)
            .Flat(Circle(0, -36, 19), 0xFFE27A, 0.8f)
            .Wash(Even("M0 -44H7L9 -32 26 -30 35 -8 37 14H26L22 -10 15 8 19 38H6L0 14"), 0x8C6C3C, 0x3C3030)
            .Halo(0, -16, 16, 0xFFD060)
            .Flat(Circle(0, -16, 4), 0xFFF0B0)
            .Rivets(0xFFF0B0, (-3, -37), (3, -37))
            .Each(camp => camp.Camp(0x4C84E0, 0x24448C), (-96, 36, 0.6f, 0), (-126, 74, 1.15f, 0))
            .Each(camp => camp.Camp(0xE0503C, 0x8C2028), (96, 36, 0.6f, 0), (126, 74, 1.15f, 0))
            .Each(stone => stone.Boulder(0xB8AC9C, 0x746C74), (-58, 80, 0.7f, 0), (48, 84, 0.5f, 0));

    /// <summary>
    /// Stands on y 0 and reaches up to -66 at the pennant. The pole comes before the canvas so that
    /// the tent covers its foot, and the dark doorway comes after the pale front panel it is cut
    /// into.
    /// </summary>
    private static void Camp(this Pen pen, int lit, int shade) =>
        pen.Line("M0 -40V-66", 0x3C2C24, 1.6f)
            .Flat("M0 -66 20 -60 0 -54Z", lit)
            .Wash("M-28 0 -24 -22 0 -44 24 -22 28 0Z", lit, shade)
            .Flat("M0 -44 -10 -22 -12 0H12L10 -22Z", 0xF0E0C0)
            .Flat("M0 -20 -7 0H7Z", 0x2C2028);

    /// <summary>
    /// The stars are set before the peaks, so a mountain can hide a star but no star shows through
    /// rock. The largest peak is last in its list and overlaps its neighbours; at scale 1.5 its tip
    /// is 58 * 1.5 = 87 above its foot, at y -65. The teal halo precedes the shards so that they
    /// stand in front of their own light.
    /// </summary>
    private static void Glacier(Pen pen) =>
        pen.Sky(0x3C5EA4, 0x8FB4DC, 0xE4F2FA, 0xE4F2FA)
            .Flat("M-160 -50C-90 -96 -20 -30 160 -84V-62C0 -16 -80 -76 -160 -36Z", 0x8CFFE0, 0.25f)
            .Stars()
            .Each(
                peak => peak.Peak(0x9CBCE4, 0x7494CC, White),
                (-120, 20, 1, 0),
                (110, 20, 1.1f, 0),
                (-55, 20, 0.8f, 0),
                (20, 22, 1.5f, 0)
            )
            .Wash("M-160 16Q-80 6 0 20Q90 8 160 16V90H-160Z", 0xF4FAFF, 0xC9DDF0, 0x9AB8E0)
            .Wash("M-70 48 -30 32 44 31 84 46 52 68 -36 70Z", 0x9CE4EE, 0x4C9CCC)
            .Line("M-30 44 0 50 14 42M0 50 8 62M30 52 56 46", White, 1.2f, 0.7f)
            .Each(
                Fir,
                (-84, 26, 0.5f, 0),
                (-102, 32, 0.7f, 0),
                (78, 24, 0.45f, 0),
                (-136, 76, 1.5f, 0),
                (146, 40, 0.8f, 0)
            )
            .Halo(108, 46, 58, 0x6FEDE0, 0.6f)
            .Each(
                shard => shard.Shard(Teal),
                (92, 78, 0.75f, -24),
                (128, 78, 0.85f, 20),
                (110, 80, 1.3f, 0),
                (-74, 78, 0.5f, -12),
                (-63, 79, 0.32f, 22)
            )
            .Wash("M-160 76Q-90 68 -30 90H-160ZM160 74Q90 70 50 90H160Z", 0xE4F0FC, 0xA8C2E6);

    /// <summary>
    /// The flame is painted before the volcano, so the crater's edge near y -42 cuts off its base
    /// and the fire seems to rise from inside. The lava on the slope follows the dark shading so
    /// that it stays bright. The distant peaks pass their lit colour as the cap colour too, which
    /// leaves them without snow. The third keep stands on this scene.
    /// </summary>
    private static void EmberLands(Pen pen) =>
        pen.Sky(0x241844, 0x43306E, 0xC8584A, 0xC8584A)
            .Halo(22, -42, 90, 0xFF7A2E, 0.7f)
            .Each(cloud => cloud.Cloud(0x34244E), (50, -66, 1.5f, 0), (110, -74, 1.7f, 0), (-110, -52, 1.2f, 0))
            .Each(
                peak => peak.Peak(0x66406E, 0x4C3060, 0x66406E),
                (-120, 24, 0.85f, 0),
                (130, 24, 0.8f, 0),
                (-66, 24, 0.6f, 0)
            )
            .Each(fire => fire.Glow(Motifs.FlameShape, Fire), (22, -50, 0.62f, 0))
            .Wash("M-66 28Q-10 0 6 -42L22 -38 38 -43Q54 0 112 28Z", 0x5E4470, 0x3A2A54)
            .Flat("M26 -39 38 -43Q54 0 112 28H44Z", 0x241844, 0.45f)
            .Wash("M6 -42 22 -38 38 -43 31 -30 35 -12 26 -26 20 -8 27 26H14L12 -8 15 -30Z", 0xFFE27A, 0xFF7A2E)
            .Wash("M-160 22Q0 30 160 20V90H-160Z", 0x6E5678, 0x5E5378, 0x30264A)
            .Halo(0, 70, 90, 0xFF7A2E, 0.45f)
            .Wash("M14 25C-30 42 30 48 -66 90H30C76 50 0 44 27 25Z", 0xFFD060, 0xFF7A2E, 0xE0441E)
            .Line("M17 30C-2 44 44 50 -12 88", 0xFFE9A0, 3, 0.8f)
            .Line("M-30 52 -58 48 -74 56 -98 52M48 62 72 54 92 58", 0xFF7A2E, 1.8f)
            .Each(
                shard => shard.Shard(Obsidian),
                (-142, 92, 1.7f, -6),
                (-114, 92, 1, 14),
                (138, 92, 1.5f, 8),
                (112, 90, 0.8f, -16),
                (-62, 38, 0.4f, 0)
            )
            .Rivets(0xFFC46A, (-30, -30), (66, -28), (-8, -62), (90, 2), (-84, 6), (52, -48));

    /// <summary>
    /// Works from the wall inward: masonry, floor, stone arch, dark opening, glow, then the bars,
    /// which must follow the glow to stand out against it. The torches are drawn once inside Both
    /// and mirrored. Their second flame is placed within the first one's frame, so its scale is
    /// 0.42 * 0.55, about 0.23 of full size.
    /// </summary>
    private static void Dungeon(Pen pen)
    {
        pen.Sky(0x1A2140, 0x3C4874, 0x4A5684, 0x27325A);
        // Seven rows at a pitch of 18 fill the wall from y -90 to the floor at y 36; the last
        // block ends at 6 * 18 - 89 + 16 = 35.
        for (int row = 0; row < 7; row++)
        {
            // Odd rows start 16 units further right, half a block, to give the brick bond. Even
            // rows begin at -176, beyond the left edge at -160, so that no gap is left there.
            // Blocks of 30 by 16 on a 32 by 18 grid leave joints 2 wide. The opacity varies by
            // arithmetic, not chance, so the picture repeats exactly: the remainder is 0 to 6,
            // giving 0.08 to 0.23. In row 0 the block at x -144 has 32 % 7 = 4, hence 0.18.
            for (int x = -176 + row % 2 * 16; x < 160; x += 32)
                pen.Flat(Box(x + 1, row * 18 - 89, 30, 16), 0x8492C0, 0.08f + (x + 176 + row * 5) % 7 * 0.025f);
        }

        // The floor starts where the rows of blocks end. The level lines and the spreading side
        // lines together give it perspective.
        pen.Wash(Box(-160, 36, 320, 54), 0x5D6A94, 0x27325A)
            .Line("M-160 48H160M-160 66H160", 0x1A2140, 1.2f, 0.5f)
            .Both(side => side.Line("M16 36 30 90M50 36 94 90M88 36 160 86", 0x1A2140, 1.2f, 0.5f))
            .Wash(Even("M0 -68Q46 -60 46 -14V36"), 0x98A4CC, 0x5D6A94)
            .Wash(Even("M0 -55Q34 -48 34 -12V36"), 0x0E1228, 0x16284A)
            .Halo(0, 16, 36, 0x4FDDD6, 0.6f)
            .Both(side =>
                side.Line("M6 -52V-2M18 -45V-2M29 -28V-2M0 -30H31M0 -12H33", 0x4A5684, 2.6f)
                    .Line("M34 -12H46M34 12H46M26 -39 36 -46", 0x27325A, 1.4f)
            )
            .Wash(Even("M0 34H50V41H58V49"), 0x8C98C0, 0x4A5684)
            .Wash(Even("M0 -72H9L6 -52"), 0xC0C8E6, 0x8C98C0)
            .Each(stone => stone.Boulder(0x7C88B4, 0x3C4874), (-84, 74, 0.8f, 0), (-68, 78, 0.4f, 0), (74, 56, 0.5f, 0))
            .Both(side =>
                side.Wash(Box(118, -90, 30, 160), 0x141A36, 0x303A64)
                    .Flat(Box(118, -90, 7, 160), 0x8C98C0, 0.6f)
                    .Wash("M114 62H152L157 80H109Z", 0x6C78A4, 0x303A64)
                    .Wash("M80 -90H160V-58H118Q110 -80 80 -90Z", 0x1A2140, 0x303A64)
                    .Halo(78, -20, 56, 0xFFC46A, 0.6f)
                    .Flat("M71 -12H85L80 -4V12H76V-4Z", 0x1A1428)
                    .At(78, -22, 0.42f)
                    .Glow(Motifs.FlameShape, Fire)
                    .At(0, 10, 0.55f)
                    .Glow(Motifs.FlameShape, Sunlight)
            );
    }

    /// <summary>
    /// The main tower is three storeys listed from top to bottom, each painted over the foot of the
    /// one above. The lowest has its battlements up to 84 - 62 * 1.05, about y 19, while the middle
    /// storey stands at y 24, so the join is hidden; the reverse order would put walls over
    /// battlements. The two side towers come first to stay behind. The last clouds cover the lower
    /// storeys' feet, so the towers have no visible ground.
    /// </summary>
    private static void Tower(Pen pen) =>
        pen.Sky(0x1A2250, 0x3E4E84, 0xA89CC8)
            .Stars()
            .Halo(-92, -46, 56, 0xDCE5F4, 0.5f)
            .Flat(Circle(-92, -46, 17), 0xF4F0E0)
            .Flat(Circle(-97, -50, 4) + Circle(-86, -40, 3), 0xD0CCD0)
            .Each(cloud => cloud.Cloud(0x7480B4), (-110, 44, 2, 0), (110, 34, 2.2f, 0), (70, -22, 0.9f, 0))
            .Halo(10, -56, 60, 0xFFD766, 0.6f)
            .Each(
                Storey,
                (-36, 84, 0.55f, 0),
                (58, 78, 0.6f, 0),
                (10, -20, 0.56f, 0),
                (10, 24, 0.78f, 0),
                (10, 84, 1.05f, 0)
            )
            .Each(shard => shard.Shard(Gold), (10, -58, 0.5f, 0))
            .Line("M-16 -36C-60 -22 70 -14 40 -36", 0xFFD766, 1.6f, 0.9f)
            .Each(
                isle =>
                    isle.Flat("M-16 0H16L8 12 2 10 -2 22 -10 9Z", 0x4A5684)
                        .Flat(Oval(0, 0, 16, 3.5f), 0x8C98C0)
                        .Spark(0, -9, 6, 0xFFD766),
                (-68, 4, 1, 0),
                (112, -34, 0.8f, 0)
            )
            .Each(
                cloud => cloud.Cloud(0xB8BCE0),
                (-120, 90, 2.2f, 0),
                (120, 90, 2.4f, 0),
                (-30, 98, 1.7f, 0),
                (44, 100, 1.6f, 0)
            );

    /// <summary>
    /// Takes a complete scene as its ground, and draws the castle from the stone colours lit and
    /// shade and the roof colour, so one shape serves several lands.
    /// </summary>
    private static void Keep(Pen pen, Action<Pen> land, int lit, int shade, int roof)
    {
        // Has to run before the castle: a scene begins by filling the whole canvas and would wipe
        // out anything painted earlier.
        land(pen);
        // Goes from back to front: upper block, its turret, curtain wall, corner turrets, gate.
        // The wall starts at y 8 and hides the foot of the upper block, which reaches down to 20.
        // The corner turrets, 15 units to either side of x 62 and -62, overlap the wall's ends at
        // 56. The gate is a dark arch with a lit one 4 units narrower inside it, and the bars come
        // last.
        pen.Flat(Oval(4, 52, 88, 7), 0x141A36, 0.3f)
            .Wash(Even("M0 -30H6V-36H14V-30H20V-36H28V20"), lit, shade)
            .Each(Turret, (0, -22, 0.8f, 0))
            .Wash(Even("M0 8H5V14H13V8H22V14H30V8H39V14H47V8H56V52"), lit, shade)
            .Each(Turret, (-62, 53, 1.25f, 0), (62, 53, 1.25f, 0))
            .Wash(Even("M0 20Q16 22 16 38V52"), shade, shade)
            .Wash(Even("M0 24Q12 26 12 39V52"), 0xFFD060, 0xC05A20)
            .Both(side =>
                side.Line("M4 25V44M9 29V44M0 33H11M0 40H12", 0x1A1428, 1.4f)
                    .Flat("M28 19H39V40L33.5 35 28 40Z", roof)
                    .Flat(Box(12, -16, 5, 11), 0xFFC46A)
            );

        // Local so that it can use the stone and roof colours and still fit the one-argument
        // painter that Each takes. The whole shape is filled with the lit colour first, then the
        // right side is darkened over it.
        void Turret(Pen turret) =>
            turret
                .Flat("M-12 0 -10 -36H-13V-43H13V-36H10L12 0Z", lit)
                .Flat("M3 0V-43H13V-36H10L12 0Z", shade, 0.7f)
                .Flat("M-16 -42 0 -66 16 -42Z", roof)
                .Flat("M0 -66 16 -42H4Z", 0x141A36, 0.3f)
                .Flat(Box(-3, -30, 4, 8), 0xFFC46A)
                .Line("M0 -65V-76", 0x3A3450, 1)
                .Flat("M0 -77 12 -73 0 -70Z", 0xFFD766);
    }

    /// <summary>
    /// Frames the pen before filling, and returns it so that the scene carries on in the same
    /// chain. The number of colours is open: Tower gives three, the other skies here four.
    /// </summary>
    private static Pen Sky(this Pen pen, params int[] colours) => pen.Frame(Canvas).Wash(Canvas, colours);

    /// <summary>
    /// The places are fixed so that the sky comes out the same each time. Call it after the sky and
    /// before whatever should hide stars.
    /// </summary>
    private static Pen Stars(this Pen pen) =>
        pen.Each(
            star => star.Spark(0, 0, 3),
            (-140, -74, 1, 0),
            (-48, -78, 0.7f, 0),
            (-34, -52, 1, 0),
            (72, -76, 1.2f, 0),
            (104, -58, 0.7f, 0),
            (142, -72, 1, 0),
            (-130, -22, 0.7f, 0)
        );

    private static void Cloud(this Pen pen, int colour) =>
        pen.Flat("M-32 4Q-32 -5 -21 -4Q-18 -15 -6 -11Q4 -21 14 -9Q24 -11 25 -3Q34 -3 33 4Z", colour, 0.9f);

    /// <summary>
    /// Stands on y 0 with its tip at -58. The snow comes before the shading so that the shaded side
    /// darkens rock and snow alike.
    /// </summary>
    private static void Peak(this Pen pen, int lit, int shade, int cap) =>
        pen.Flat("M-58 0 -24 -34 -16 -32 0 -58 22 -30 30 -30 60 0Z", lit)
            .Flat("M0 -58 18 -35 8 -38 2 -29 -6 -38 -15 -34Z", cap)
            .Flat("M0 -58 22 -30 30 -30 60 0H12L-2 -22 5 -36Z", shade, 0.7f);

    /// <summary>
    /// The first shape is the whole stone and the second repaints its right side, keeping the light
    /// on the left as in Peak.
    /// </summary>
    private static void Boulder(this Pen pen, int lit, int shade) =>
        pen.Flat("M-16 0 -11 -13 3 -17 14 -9 17 0Z", lit).Flat("M3 -17 14 -9 17 0H-2L4 -8Z", shade);

    /// <summary>
    /// The left face runs 1 unit past the middle at its foot, so the right face overlaps it and no
    /// background shows along the ridge.
    /// </summary>
    private static void Shard(this Pen pen, Stuff stuff) =>
        pen.Wash("M-7 0 -10 -38 0 -54 1 0Z", stuff.Light, stuff.Body)
            .Wash("M0 -54 10 -38 7 0H0Z", stuff.Body, stuff.Dark);

    /// <summary>
    /// The trunk goes up to -30, behind the crowns, which come after it and hide its top. The upper
    /// crown is last and largest, covering the gap between the two lower ones.
    /// </summary>
    private static void Tree(Pen pen) =>
        pen.Flat(Oval(5, 0, 22, 4), 0x3C6236, 0.4f)
            .Wash("M-5 0 -3 -30H3L5 0Z", 0x6C3C22, 0x96592F)
            .Each(
                crown =>
                    crown
                        .Wash(Regular(7, 16), 0xFFB648, 0xE0702A)
                        .Flat("M12.5 -10 15.6 3.6 7 14.4H-7L4 4Z", 0xB8481E, 0.5f),
                (-13, -32, 0.9f, 0),
                (13, -33, 0.95f, 0),
                (0, -46, 1.15f, 0)
            );

    /// <summary>
    /// The tiers go from the bottom up, each smaller and overlapping the one below: the lowest
    /// spans y -34 to -8 and the next starts at -23. Each brings its own snow.
    /// </summary>
    private static void Fir(Pen pen) =>
        pen.Flat(Box(-3, -10, 6, 10), 0x3A3450)
            .Each(
                tier =>
                    tier.Wash(Even("M0 -26 20 0"), 0x3C7C90, 0x1E4A68)
                        .Flat("M0 -26 12 -10 4 -13 -2 -7 -7 -12 -15 -6Z", 0xF0F8FF),
                (0, -8, 1, 0),
                (0, -23, 0.8f, 0),
                (0, -36, 0.6f, 0)
            );

    /// <summary>
    /// The move to (0, -21) puts the hub at the origin, so the one sail drawn there is repeated
    /// around it at quarter turns; the 25 sets the wheel off the upright.
    /// </summary>
    private static void Windmill(Pen pen) =>
        pen.Wash("M-9 2 -6 -22H6L9 2Z", 0xFFF4DA, 0xD9C8A6)
            .Flat("M-8 -21 0 -31 8 -21Z", 0x3C66B0)
            .Flat(Box(-2, -5, 4, 7), 0x6C3C22)
            .At(0, -21, 1, 25)
            .Around(4, sail => sail.Flat(Box(0, -21, 5, 16), White).Line("M0 0V-21", 0x6C3C22, 1.2f));

    /// <summary>
    /// Made to be stacked: the walls end at -52 and the battlements rise to -62, a band of 10
    /// units, before scaling, in which the storey above can set its foot.
    /// </summary>
    private static void Storey(Pen pen) =>
        pen.Wash(Even("M0 -52H24L28 0"), 0xA8B2D6, 0x6C78A8)
            .Flat("M8 -52H24L28 0H10Z", 0x27325A, 0.4f)
            .Flat(Even("M0 -62H5V-57H11V-62H19V-57H24V-62H31V-52L25 -46"), 0xC0C8E6)
            .Flat("M11 -62H19V-57H24V-62H31V-52L25 -46H9Z", 0x27325A, 0.35f)
            .Halo(0, -28, 20, 0xFFD766, 0.6f)
            .Wash(Even("M0 -39Q6 -36 6 -29V-19"), 0xFFF6C2, 0xF3A62E)
            .Both(side => side.Line("M16 -36V-22M16 -33 20 -29 16 -26", 0xFFD766, 1.4f));
}
