/*
 * Holds the recipes for the stage pictures by name and the drawing they have in common. Plain
 * entries name a method, while castles go through Keep with a landscape and three colours, and
 * team fights through TeamArena with a sky and team colours. A picture begins with Sky, which
 * covers the canvas, and is then painted from back to front. Shared motifs such as Peak, Tree and
 * Cloud are drawn about their own origin and placed with DrawCopies; those that take colours are
 * extension methods called from a lambda, the others are handed over by name. Fields, Glacier and
 * EmberLands serve both as pictures and as castle backgrounds, so a change to them shows in two
 * places.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

internal static partial class StagePictures
{
    /// <summary>
    /// Width in drawing units. Canvas halves it in whole numbers, so it has to be even for the
    /// origin to be the exact middle. The coordinates in the pictures are written out for 320 by
    /// 180 and do not follow a change here.
    /// </summary>
    public const int Width = 320;
    /// <summary>
    /// Ground shapes close at y 90, half of this height, so another height would leave them short
    /// of the lower edge or run them past it.
    /// </summary>
    public const int Height = 180;

    /// <summary>
    /// The rectangle from (-160, -90) to (160, 90). Having (0, 0) in the middle is what lets
    /// BothSides and Symmetric work from half a shape at x &gt; 0.
    /// </summary>
    private static readonly Outline Canvas = Box(-Width / 2, -Height / 2, Width, Height);

    /// <summary>
    /// Makes a new set of recipes on each read; nothing is drawn until a recipe is called with a
    /// Pen. The lambdas bind the extra arguments that a recipe cannot receive. Keeps 1 to 3 reuse
    /// landscapes that are also pictures by themselves, while 4 to 6 use StormHeath, LongNight and
    /// WyrmsRest, which have no entry of their own. The skies given here repeat their last colour,
    /// so the gradient ends in a flat band.
    /// </summary>
    public static IconRecipes All =>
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
            ["picture_keep_1"] = pen =>
                Keep(pen, drawLandscape: Fields, litWall: 0xE0D4B8, shadedWall: 0x9C948C, roof: 0x3C66B0),
            ["picture_keep_2"] = pen =>
                Keep(pen, drawLandscape: Glacier, litWall: 0x9CACCC, shadedWall: 0x566890, roof: 0xC04048),
            ["picture_keep_3"] = pen =>
                Keep(pen, drawLandscape: EmberLands, litWall: 0x7C6C88, shadedWall: 0x342A48, roof: 0xB82830),
            ["picture_keep_4"] = pen =>
                Keep(pen, drawLandscape: StormHeath, litWall: 0x8C9CBC, shadedWall: 0x44506C, roof: 0xE0A028),
            ["picture_keep_5"] = pen =>
                Keep(pen, drawLandscape: LongNight, litWall: 0x7078B0, shadedWall: 0x2C3060, roof: 0x7C3CA8),
            ["picture_keep_6"] = pen =>
                Keep(pen, drawLandscape: WyrmsRest, litWall: 0xC8A488, shadedWall: 0x6C4438, roof: 0x287C6C),
            ["picture_free_fight"] = pen =>
                TeamArena(
                    pen,
                    sky: [0x5C9CDC, 0xBCDCEC, 0xF0F0D0, 0xF0F0D0],
                    turf: 0x84B060,
                    leftColour: 0xE04C3C,
                    rightColour: 0x3C78D0
                ),
            ["picture_free_fight_1"] = pen =>
                TeamArena(
                    pen,
                    sky: [0xD88458, 0xF0C088, 0xFFE8B8, 0xFFE8B8],
                    turf: 0xB89C58,
                    leftColour: 0xB8683C,
                    rightColour: 0x6C4428,
                    emblem: Shield
                ),
            ["picture_free_fight_2"] = pen =>
                TeamArena(
                    pen,
                    sky: [0x40508C, 0x8CA0CC, 0xD8E0F0, 0xD8E0F0],
                    turf: 0x7C98A8,
                    leftColour: 0xC8D4E8,
                    rightColour: 0x5C74A8,
                    emblem: Cup
                ),
            ["picture_free_fight_3"] = pen =>
                TeamArena(
                    pen,
                    sky: [0x2C1850, 0x843C74, 0xF0985C, 0xF0985C],
                    turf: 0x8C5C6C,
                    leftColour: 0xFFC840,
                    rightColour: 0xA02C5C,
                    emblem: Crown
                ),
        };

    /// <summary>
    /// The windmill goes between the two hills: the far hill's crest is at about y -9 at x -78, so
    /// the mill, with its base at y -4, stands on it before the near hill is painted. Trees are
    /// listed from far to near, from scale 0.4 at y 20 to 1.55 at y 72, so that near ones overlap
    /// far ones. The last gradient fills two separate corner shapes held in one path. As the
    /// background of picture_keep_1, its middle is hidden by the castle.
    /// </summary>
    private static void Fields(Pen pen) =>
        pen.Sky(0x7FB8E6, 0xCFE0EA, 0xFFF0CC, 0xFFF0CC)
            .Halo(-95, -55, radius: 80, colour: 0xFFF6D8)
            .Fill(Circle(-95, -55, radius: 13), colour: 0xFFFBEA)
            .DrawCopies(
                cloud => cloud.Cloud(White),
                (-30, -52, Scale: 1, Turn: 0),
                (105, -62, Scale: 1.3f, Turn: 0),
                (-140, -28, Scale: 0.7f, Turn: 0)
            )
            .DrawCopies(
                peak => peak.Peak(lit: 0xA9C0D8, shade: 0x8CA4C6, cap: 0xEEF4FA),
                (20, 12, Scale: 0.8f, Turn: 0),
                (85, 12, Scale: 1, Turn: 0),
                (145, 12, Scale: 0.7f, Turn: 0)
            )
            .VerticalGradient("M-160 2Q-100 -22 -30 2Q60 20 160 0V90H-160Z", 0xA8C488, 0x7FA25C)
            .DrawCopies(Windmill, (-78, -6, Scale: 1, Turn: 0))
            .VerticalGradient("M-160 34Q-70 10 10 20Q90 2 160 20V90H-160Z", 0xC2CE6E, 0xA3B65C, 0x6F9246)
            .VerticalGradient("M8 20C-24 34 34 42 -50 90H40C70 46 -2 36 16 19Z", 0xF0E0B4, 0xD2B480)
            .DrawCopies(
                Tree,
                (48, 20, Scale: 0.4f, Turn: 0),
                (-34, 26, Scale: 0.45f, Turn: 0),
                (76, 28, Scale: 0.6f, Turn: 0),
                (-128, 66, Scale: 1.3f, Turn: 0),
                (124, 72, Scale: 1.55f, Turn: 0)
            )
            .DrawCopies(
                stone => stone.Boulder(lit: 0xC8C4B8, shade: 0x8C8C94),
                (-72, 68, Scale: 0.9f, Turn: 0),
                (68, 78, Scale: 0.7f, Turn: 0),
                (-56, 73, Scale: 0.45f, Turn: 0)
            )
            .VerticalGradient("M-160 74Q-110 72 -70 90H-160ZM160 76Q110 78 84 90H160Z", 0x5C8440, 0x3C6236)
            .Rivets(colour: 0xFFF4DA, (-92, 50), (-84, 55), (-40, 48), (62, 56), (72, 50), (86, 62), (-100, 78));

    /// <summary>
    /// The great sword stands point down: its tip at y 2 lies below the hill's crest at about -8,
    /// and the three stones painted after it hide where it goes in. The posts are mirrored with
    /// BothSides, but the flags are four separate copies, because mirroring would make the left
    /// ones fly the other way. A flag hangs 2 units below its post's top, at -46 against -48 and at
    /// -38 against -40, so move both together.
    /// </summary>
    private static void FieldOfValour(Pen pen) =>
        pen.Sky(0x7C90D0, 0xE0B8C4, 0xFFE4C4, 0xFFE4C4)
            .Halo(0, -8, radius: 100, colour: 0xFFF0D0, opacity: 0.8f)
            .DrawCopies(
                cloud => cloud.Cloud(White),
                (-108, -58, Scale: 1.1f, Turn: 0),
                (112, -64, Scale: 1.3f, Turn: 0)
            )
            .DrawCopies(
                peak => peak.Peak(lit: 0xB0A4C8, shade: 0x9488B4, cap: 0xF0DCDC),
                (-96, 16, Scale: 0.9f, Turn: 0),
                (100, 16, Scale: 1, Turn: 0),
                (56, 16, Scale: 0.6f, Turn: 0)
            )
            .VerticalGradient("M-160 18Q-60 8 -30 -2Q0 -14 30 -2Q60 8 160 18V90H-160Z", 0xA8BC74, 0x7C9C54, 0x4C7040)
            .VerticalGradient("M-7 -8V-50H7V-8L0 2Z", 0xE4E8F4, 0x8C98B4)
            .Fill("M0 -50H7V-8L0 2Z", colour: 0x5C6888, opacity: 0.5f)
            .VerticalGradient("M-22 -56H22V-50H-22Z", 0xFFD766, 0xB8641B)
            .Line("M0 -56V-72", colour: 0x6C3C22, thickness: 5)
            .Fill(Circle(0, -75, radius: 5), colour: 0xF3A62E)
            .DrawCopies(
                stone => stone.Boulder(lit: 0xB8B0A8, shade: 0x787480),
                (-16, 4, Scale: 0.5f, Turn: 0),
                (15, 5, Scale: 0.55f, Turn: 0),
                (0, 8, Scale: 0.6f, Turn: 0)
            )
            .BothSides(side =>
                side.Line("M64 34V-48", colour: 0x61432E, thickness: 3)
                    .Line("M112 58V-40", colour: 0x61432E, thickness: 3.6f)
            )
            .DrawCopies(
                Flag,
                (64, -46, Scale: 1, Turn: 0),
                (112, -38, Scale: 1.2f, Turn: 0),
                (-64, -46, Scale: 1, Turn: 0),
                (-112, -38, Scale: 1.2f, Turn: 0)
            )
            .VerticalGradient("M-10 14H10C34 40 10 60 30 90H-46C-8 64 -26 40 -10 14Z", 0xD8C498, 0x9C8460)
            .DrawCopies(
                OldSword,
                (-40, 34, Scale: 0.7f, Turn: -6),
                (40, 34, Scale: 0.7f, Turn: 7),
                (-58, 52, Scale: 0.9f, Turn: 5),
                (60, 54, Scale: 0.9f, Turn: -4),
                (-88, 78, Scale: 1.2f, Turn: -8),
                (88, 80, Scale: 1.2f, Turn: 9)
            )
            .DrawCopies(
                Poppy,
                (-132, 46, Scale: 0.8f, Turn: 0),
                (-146, 66, Scale: 1.1f, Turn: 0),
                (-118, 70, Scale: 1, Turn: 0),
                (-64, 78, Scale: 1.1f, Turn: 0),
                (-30, 58, Scale: 0.7f, Turn: 0),
                (34, 64, Scale: 0.8f, Turn: 0),
                (66, 82, Scale: 1.1f, Turn: 0),
                (118, 72, Scale: 1, Turn: 0),
                (140, 60, Scale: 0.9f, Turn: 0),
                (150, 80, Scale: 1.2f, Turn: 0),
                (-76, 40, Scale: 0.6f, Turn: 0),
                (84, 42, Scale: 0.6f, Turn: 0)
            );

    /// <summary>
    /// The origin is the corner at the post and the cloth runs 42 units to the right, so an
    /// unturned copy flies to the right on whichever side it is placed. The notch at x 35 cuts 7
    /// units into the free end.
    /// </summary>
    private static void Flag(Pen pen) =>
        pen.VerticalGradient("M0 0Q12 -5 22 0Q32 4 42 -1L35 6 42 13Q32 18 22 14Q12 10 0 15Z", 0xE84838, 0x9C1C24);

    /// <summary>
    /// The origin is the point where the blade enters the ground: the tip goes 4 units below it and
    /// the grip rises to y -33. A Turn therefore tilts the sword about that point and leaves it
    /// planted.
    /// </summary>
    private static void OldSword(Pen pen) =>
        pen.Fill("M-2.4 0V-24H2.4V0L0 4Z", colour: 0xC8CCD8)
            .Line("M-7 -24H7", colour: 0x8C6238, thickness: 3)
            .Line("M0 -24V-33", colour: 0x4C3424, thickness: 2.4f);

    /// <summary>
    /// The origin is the flower and not the foot, as the stem hangs 10 units below it. To set the
    /// foot on a ground line, take 10 times the scale off its y: the copy at y 80 with scale 1.2
    /// ends at 92, just past the lower edge.
    /// </summary>
    private static void Poppy(Pen pen) =>
        pen.Line("M0 0V10", colour: 0x3C6236, thickness: 1.6f)
            .Fill(Circle(-2, 0, radius: 4.4f), colour: 0xD02820)
            .Fill(Circle(2.4f, -0.6f, radius: 4), colour: 0xF04838)
            .Fill(Circle(0, 0, radius: 1.5f), colour: 0x2C1C20);

    /// <summary>
    /// Road and oval come before the giant, who stands with his feet at y 38, the oval's centre.
    /// The pale disc at y -36 is painted before him too, so that it shines from behind his head.
    /// The camps are mirrored by their placements, blue on the left and red on the right; BothSides
    /// would repeat one colour and turn the flags round.
    /// </summary>
    private static void Battlefield(Pen pen) =>
        pen.Sky(0x4A4C88, 0xC8808C, 0xFFC880, 0xFFC880)
            .Halo(0, -14, radius: 100, colour: 0xFFF0C0)
            .DrawCopies(
                cloud => cloud.Cloud(0x8C6488),
                (-100, -62, Scale: 1.3f, Turn: 0),
                (108, -54, Scale: 1.1f, Turn: 0)
            )
            .DrawCopies(
                peak => peak.Peak(lit: 0x9C7C9C, shade: 0x7C648C, cap: 0xE8C4B8),
                (-120, 16, Scale: 0.9f, Turn: 0),
                (-64, 16, Scale: 0.6f, Turn: 0),
                (116, 16, Scale: 1, Turn: 0)
            )
            .VerticalGradient("M-160 14Q0 2 160 14V90H-160Z", 0xB0A05C, 0x7C8444, 0x4C5C34)
            .VerticalGradient("M-160 58Q0 16 160 58V78Q0 40 -160 78Z", 0xD8BC88, 0xA8885C)
            .VerticalGradient(Oval(0, 38, wide: 58, high: 15), 0xC8BCA8, 0x8C8480)
            .Fill(Circle(0, -36, radius: 19), colour: 0xFFE27A, opacity: 0.8f)
            .StoneGiant()
            .DrawCopies(
                camp => camp.Camp(lit: 0x4C84E0, shade: 0x24448C),
                (-96, 36, Scale: 0.6f, Turn: 0),
                (-126, 74, Scale: 1.15f, Turn: 0)
            )
            .DrawCopies(
                camp => camp.Camp(lit: 0xE0503C, shade: 0x8C2028),
                (96, 36, Scale: 0.6f, Turn: 0),
                (126, 74, Scale: 1.15f, Turn: 0)
            )
            .DrawCopies(
                stone => stone.Boulder(lit: 0xB8AC9C, shade: 0x746C74),
                (-58, 80, Scale: 0.7f, Turn: 0),
                (48, 84, Scale: 0.5f, Turn: 0)
            );

    /// <summary>
    /// Returns the pen so that Battlefield can go on chaining. The numbers fit the picture
    /// directly, with the feet at y 38 on Battlefield's oval, so use a moved pen to put him
    /// elsewhere. Order matters: legs and arms, then the chest over their joints, then shoulders
    /// and head, and the dark right side on top. The glowing cracks meet at (0, -16), where the
    /// halo and the core are centred, so these three have to move together.
    /// </summary>
    private static Pen StoneGiant(this Pen pen) =>
        pen.Fill(Oval(0, 39, wide: 34, high: 5), colour: 0x3C3030, opacity: 0.5f)
            .BothSides(side =>
                side.VerticalGradient("M3 8 16 6 22 38H6Z", 0x84685C, 0x4C3C40)
                    .VerticalGradient("M20 -28 35 -24 36 -6 25 -8Z", 0x94745E, 0x5C484C)
                    .VerticalGradient("M24 -7 38 -6 44 9 37 20 26 16Z", 0xA4826A, 0x4C3C44)
            )
            .VerticalGradient(Symmetric("M0 -34 17 -33 21 -14 14 11 0 15"), 0xA8886C, 0x54444A)
            .BothSides(side => side.VerticalGradient("M12 -36 27 -41 40 -29 34 -17 18 -20Z", 0xD0A880, 0x70564E))
            .VerticalGradient(Symmetric("M0 -53 9 -51 12 -40 7 -31 0 -30"), 0xB89070, 0x64504E)
            .Fill("M4 -34 17 -33 21 -14 14 11 2 15 9 -8Z", colour: 0x2C2430, opacity: 0.35f)
            .Fill("M4 -52 9 -51 12 -40 7 -31 2 -30 7 -41Z", colour: 0x2C2430, opacity: 0.35f)
            .Line("M-11 -25 0 -16 11 -22M-6 2 0 -16 8 0", colour: 0xFFD060, thickness: 1.5f)
            .Halo(0, -16, radius: 20, colour: 0xFFD060)
            .Fill(Circle(0, -16, radius: 5), colour: 0xFFF4C8)
            .Fill("M-8 -43 -2 -41 -7 -39ZM8 -43 2 -41 7 -39Z", colour: 0xFFF0B0);

    /// <summary>
    /// The two arguments carry the team's colour: lit for the flag and the top of the tent, shade
    /// for the tent's foot. The pole's lower end at y -40 is 4 units below the tent's tip at -44
    /// and is covered by the tent, which is painted later.
    /// </summary>
    private static void Camp(this Pen pen, int lit, int shade) =>
        pen.Line("M0 -40V-66", colour: 0x3C2C24, thickness: 1.6f)
            .Fill("M0 -66 20 -60 0 -54Z", lit)
            .VerticalGradient("M-28 0 -24 -22 0 -44 24 -22 28 0Z", lit, shade)
            .Fill("M0 -44 -10 -22 -12 0H12L10 -22Z", colour: 0xF0E0C0)
            .Fill("M0 -20 -7 0H7Z", colour: 0x2C2028);

    /// <summary>
    /// The light band and the stars go in before the peaks, so the mountains stand in front of
    /// them. The teal halo precedes the shards it surrounds, or it would tint them. The snow banks
    /// in the lower corners come last and cover the feet of the near fir at (-136, 76) and of the
    /// three shards on the right. Keep also paints this behind picture_keep_2.
    /// </summary>
    private static void Glacier(Pen pen) =>
        pen.Sky(0x3C5EA4, 0x8FB4DC, 0xE4F2FA, 0xE4F2FA)
            .Fill("M-160 -50C-90 -96 -20 -30 160 -84V-62C0 -16 -80 -76 -160 -36Z", colour: 0x8CFFE0, opacity: 0.25f)
            .Stars()
            .DrawCopies(
                peak => peak.Peak(0x9CBCE4, shade: 0x7494CC, White),
                (-120, 20, Scale: 1, Turn: 0),
                (110, 20, Scale: 1.1f, Turn: 0),
                (-55, 20, Scale: 0.8f, Turn: 0),
                (20, 22, Scale: 1.5f, Turn: 0)
            )
            .VerticalGradient("M-160 16Q-80 6 0 20Q90 8 160 16V90H-160Z", 0xF4FAFF, 0xC9DDF0, 0x9AB8E0)
            .VerticalGradient("M-70 48 -30 32 44 31 84 46 52 68 -36 70Z", 0x9CE4EE, 0x4C9CCC)
            .Line("M-30 44 0 50 14 42M0 50 8 62M30 52 56 46", colour: White, thickness: 1.2f, opacity: 0.7f)
            .DrawCopies(
                Fir,
                (-84, 26, Scale: 0.5f, Turn: 0),
                (-102, 32, Scale: 0.7f, Turn: 0),
                (78, 24, Scale: 0.45f, Turn: 0),
                (-136, 76, Scale: 1.5f, Turn: 0),
                (146, 40, Scale: 0.8f, Turn: 0)
            )
            .Halo(108, 46, radius: 58, colour: 0x6FEDE0, opacity: 0.6f)
            .DrawCopies(
                shard => shard.Shard(Teal),
                (92, 78, Scale: 0.75f, Turn: -24),
                (128, 78, Scale: 0.85f, Turn: 20),
                (110, 80, Scale: 1.3f, Turn: 0),
                (-74, 78, Scale: 0.5f, Turn: -12),
                (-63, 79, Scale: 0.32f, Turn: 22)
            )
            .VerticalGradient("M-160 76Q-90 68 -30 90H-160ZM160 74Q90 70 50 90H160Z", 0xE4F0FC, 0xA8C2E6);

    /// <summary>
    /// The flame is painted before the volcano, so it rises from behind the rim, and the glowing
    /// crater is laid over the cone afterwards. The peaks get one colour for both lit and cap,
    /// which makes the snow cap vanish. The corner shards stand at y 90 to 92, on or below the
    /// lower edge, so their flat bases do not show. Keep also paints this behind picture_keep_3.
    /// </summary>
    private static void EmberLands(Pen pen) =>
        pen.Sky(0x241844, 0x43306E, 0xC8584A, 0xC8584A)
            .Halo(22, -42, radius: 90, colour: 0xFF7A2E, opacity: 0.7f)
            .DrawCopies(
                cloud => cloud.Cloud(0x34244E),
                (50, -66, Scale: 1.5f, Turn: 0),
                (110, -74, Scale: 1.7f, Turn: 0),
                (-110, -52, Scale: 1.2f, Turn: 0)
            )
            .DrawCopies(
                peak => peak.Peak(lit: 0x66406E, shade: 0x4C3060, cap: 0x66406E),
                (-120, 24, Scale: 0.85f, Turn: 0),
                (130, 24, Scale: 0.8f, Turn: 0),
                (-66, 24, Scale: 0.6f, Turn: 0)
            )
            .DrawCopies(fire => fire.Glow(Motifs.FlameShape, Fire), (22, -50, Scale: 0.62f, Turn: 0))
            .VerticalGradient("M-66 28Q-10 0 6 -42L22 -38 38 -43Q54 0 112 28Z", 0x5E4470, 0x3A2A54)
            .Fill("M26 -39 38 -43Q54 0 112 28H44Z", colour: 0x241844, opacity: 0.45f)
            .VerticalGradient(
                "M6 -42 22 -38 38 -43 31 -30 35 -12 26 -26 20 -8 27 26H14L12 -8 " + "15 -30Z",
                0xFFE27A,
                0xFF7A2E
            )
            .VerticalGradient("M-160 22Q0 30 160 20V90H-160Z", 0x6E5678, 0x5E5378, 0x30264A)
            .Halo(0, 70, radius: 90, colour: 0xFF7A2E, opacity: 0.45f)
            .VerticalGradient("M14 25C-30 42 30 48 -66 90H30C76 50 0 44 27 25Z", 0xFFD060, 0xFF7A2E, 0xE0441E)
            .Line("M17 30C-2 44 44 50 -12 88", colour: 0xFFE9A0, thickness: 3, opacity: 0.8f)
            .Line("M-30 52 -58 48 -74 56 -98 52M48 62 72 54 92 58", colour: 0xFF7A2E, thickness: 1.8f)
            .DrawCopies(
                shard => shard.Shard(Obsidian),
                (-142, 92, Scale: 1.7f, Turn: -6),
                (-114, 92, Scale: 1, Turn: 14),
                (138, 92, Scale: 1.5f, Turn: 8),
                (112, 90, Scale: 0.8f, Turn: -16),
                (-62, 38, Scale: 0.4f, Turn: 0)
            )
            .Rivets(colour: 0xFFC46A, (-30, -30), (66, -28), (-8, -62), (90, 2), (-84, 6), (52, -48));

    /// <summary>
    /// Painted from the back wall to the front: bricks, floor, gate, rubble and at last the pillars
    /// with their torches. The bricks vary by a fixed rule and not by chance, so the pattern is the
    /// same on every run.
    /// </summary>
    private static void Dungeon(Pen pen)
    {
        // The gradient serves as the bare wall here. It still has to come first, because Sky sets
        // the frame and covers the canvas.
        pen.Sky(0x1A2140, 0x3C4874, 0x4A5684, 0x27325A);
        // Seven rows, 18 units apart, fill y -90 to 36, which is where the floor begins.
        for (int row = 0; row < 7; row++)
        {
            // Odd rows begin 16 units, half a brick, further right. Even rows start at -176,
            // outside the canvas, so that a half brick meets the left edge; they get 11 bricks and
            // odd rows 10.
            for (int x = -176 + row % 2 * 16; x < 160; x += 32)
            {
                // A brick of 30 by 16 in a cell of 32 by 18 leaves joints 2 units wide. The last
                // argument, the opacity, has seven steps from 0.08 to 0.23: in row 1, x -160 gives
                // (16 + 5) % 7 = 0 and so 0.08, and its neighbour at -128 gives 53 % 7 = 4 and so
                // 0.18. Adding 176 keeps the remainder from going negative.
                pen.Fill(
                    Box(x + 1, row * 18 - 89, width: 30, height: 16),
                    colour: 0x8492C0,
                    0.08f + (x + 176 + row * 5) % 7 * 0.025f
                );
            }
        }

        // Gate frame and opening are half outlines completed by Symmetric; the opening follows the
        // frame and leaves a border of 46 - 34 = 12 units at the sides. The halo lies on the dark
        // opening and the bars on the halo. In the torch the second At is counted from the first:
        // y -22 + 10 × 0.42 = -17.8 and scale 0.42 × 0.55 = 0.231. The flames end the delegate
        // because later calls would land in that small frame.
        pen.VerticalGradient(Box(-160, 36, width: 320, height: 54), 0x5D6A94, 0x27325A)
            .Line("M-160 48H160M-160 66H160", colour: 0x1A2140, thickness: 1.2f, opacity: 0.5f)
            .BothSides(side =>
                side.Line("M16 36 30 90M50 36 94 90M88 36 160 86", colour: 0x1A2140, thickness: 1.2f, opacity: 0.5f)
            )
            .VerticalGradient(Symmetric("M0 -68Q46 -60 46 -14V36"), 0x98A4CC, 0x5D6A94)
            .VerticalGradient(Symmetric("M0 -55Q34 -48 34 -12V36"), 0x0E1228, 0x16284A)
            .Halo(0, 16, radius: 36, colour: 0x4FDDD6, opacity: 0.6f)
            .BothSides(side =>
                side.Line("M6 -52V-2M18 -45V-2M29 -28V-2M0 -30H31M0 -12H33", colour: 0x4A5684, thickness: 2.6f)
                    .Line("M34 -12H46M34 12H46M26 -39 36 -46", colour: 0x27325A, thickness: 1.4f)
            )
            .VerticalGradient(Symmetric("M0 34H50V41H58V49"), 0x8C98C0, 0x4A5684)
            .VerticalGradient(Symmetric("M0 -72H9L6 -52"), 0xC0C8E6, 0x8C98C0)
            .DrawCopies(
                stone => stone.Boulder(lit: 0x7C88B4, shade: 0x3C4874),
                (-84, 74, Scale: 0.8f, Turn: 0),
                (-68, 78, Scale: 0.4f, Turn: 0),
                (74, 56, Scale: 0.5f, Turn: 0)
            )
            .BothSides(side =>
                side.VerticalGradient(Box(118, -90, width: 30, height: 160), 0x141A36, 0x303A64)
                    .Fill(Box(118, -90, width: 7, height: 160), colour: 0x8C98C0, opacity: 0.6f)
                    .VerticalGradient("M114 62H152L157 80H109Z", 0x6C78A4, 0x303A64)
                    .VerticalGradient("M80 -90H160V-58H118Q110 -80 80 -90Z", 0x1A2140, 0x303A64)
                    .Halo(78, -20, radius: 56, colour: 0xFFC46A, opacity: 0.6f)
                    .Fill("M71 -12H85L80 -4V12H76V-4Z", colour: 0x1A1428)
                    .At(78, -22, scale: 0.42f)
                    .Glow(Motifs.FlameShape, Fire)
                    .At(0, 10, scale: 0.55f)
                    .Glow(Motifs.FlameShape, Sunlight)
            );
    }

    /// <summary>
    /// The main tower's storeys are listed from the top down, so a lower one is painted later and
    /// its battlements cover the foot of the one above: the lowest stands at y 84 and reaches 84 -
    /// 62 × 1.05 = 18.9, while the next has its foot at 24. The gold shard floats about 3 units
    /// over the top storey, whose crest is at -20 - 62 × 0.56 = -54.7. The large clouds come last
    /// so that the towers rise out of them.
    /// </summary>
    private static void Tower(Pen pen) =>
        pen.Sky(0x1A2250, 0x3E4E84, 0xA89CC8)
            .Stars()
            .Halo(-92, -46, radius: 56, colour: 0xDCE5F4, opacity: 0.5f)
            .Fill(Circle(-92, -46, radius: 17), colour: 0xF4F0E0)
            .Fill(Circle(-97, -50, radius: 4) + Circle(-86, -40, radius: 3), colour: 0xD0CCD0)
            .DrawCopies(
                cloud => cloud.Cloud(0x7480B4),
                (-110, 44, Scale: 2, Turn: 0),
                (110, 34, Scale: 2.2f, Turn: 0),
                (70, -22, Scale: 0.9f, Turn: 0)
            )
            .Halo(10, -56, radius: 60, colour: 0xFFD766, opacity: 0.6f)
            .DrawCopies(
                Storey,
                (-36, 84, Scale: 0.55f, Turn: 0),
                (58, 78, Scale: 0.6f, Turn: 0),
                (10, -20, Scale: 0.56f, Turn: 0),
                (10, 24, Scale: 0.78f, Turn: 0),
                (10, 84, Scale: 1.05f, Turn: 0)
            )
            .DrawCopies(shard => shard.Shard(Gold), (10, -58, Scale: 0.5f, Turn: 0))
            .Line("M-16 -36C-60 -22 70 -14 40 -36", colour: 0xFFD766, thickness: 1.6f, opacity: 0.9f)
            .DrawCopies(
                isle =>
                    isle.Fill("M-16 0H16L8 12 2 10 -2 22 -10 9Z", colour: 0x4A5684)
                        .Fill(Oval(0, 0, wide: 16, high: 3.5f), colour: 0x8C98C0)
                        .Spark(0, -9, size: 6, colour: 0xFFD766),
                (-68, 4, Scale: 1, Turn: 0),
                (112, -34, Scale: 0.8f, Turn: 0)
            )
            .DrawCopies(
                cloud => cloud.Cloud(0xB8BCE0),
                (-120, 90, Scale: 2.2f, Turn: 0),
                (120, 90, Scale: 2.4f, Turn: 0),
                (-30, 98, Scale: 1.7f, Turn: 0),
                (44, 100, Scale: 1.6f, Turn: 0)
            );

    /// <summary>
    /// drawLandscape must not be null and has to paint a complete background including Sky, as
    /// nothing here frames or fills the canvas. litWall and shadedWall are the upper and lower ends
    /// of the wall gradients, and roof colours the turret roofs as well as the banners beside the
    /// gate.
    /// </summary>
    private static void Keep(Pen pen, Action<Pen> drawLandscape, int litWall, int shadedWall, int roof)
    {
        // Has to run first: the landscape fills the whole canvas and would cover the castle.
        drawLandscape(pen);
        // Goes from the rear wall with its small turret to the front wall, the corner turrets and
        // the gate. The front wall spans y 8 to 52 and so hides the rear wall's foot at y 20. The
        // gate's surround reaches x ±16 and the glowing opening ±12, which leaves a frame 4 units
        // wide; passing shadedWall twice makes that frame flat. The grille follows the glow so
        // that its bars stand out against it.
        pen.Fill(Oval(4, 52, wide: 88, high: 7), colour: 0x141A36, opacity: 0.3f)
            .VerticalGradient(Symmetric("M0 -30H6V-36H14V-30H20V-36H28V20"), litWall, shadedWall)
            .DrawCopies(Turret, (0, -22, Scale: 0.8f, Turn: 0))
            .VerticalGradient(Symmetric("M0 8H5V14H13V8H22V14H30V8H39V14H47V8H56V52"), litWall, shadedWall)
            .DrawCopies(Turret, (-62, 53, Scale: 1.25f, Turn: 0), (62, 53, Scale: 1.25f, Turn: 0))
            .VerticalGradient(Symmetric("M0 20Q16 22 16 38V52"), shadedWall, shadedWall)
            .VerticalGradient(Symmetric("M0 24Q12 26 12 39V52"), 0xFFD060, 0xC05A20)
            .BothSides(side =>
                side.Line("M4 25V44M9 29V44M0 33H11M0 40H12", colour: 0x1A1428, thickness: 1.4f)
                    .Fill("M28 19H39V40L33.5 35 28 40Z", roof)
                    .Fill(Box(12, -16, width: 5, height: 11), colour: 0xFFC46A)
            );

        // A local function, so it can use the wall and roof colours and still take a lone Pen as
        // DrawCopies needs. The flag's top is 77 units above the foot: the small turret at y -22
        // and scale 0.8 reaches y -83.6, still inside the top edge at -90.
        void Turret(Pen turret) =>
            turret
                .Fill("M-12 0 -10 -36H-13V-43H13V-36H10L12 0Z", litWall)
                .Fill("M3 0V-43H13V-36H10L12 0Z", shadedWall, opacity: 0.7f)
                .Fill("M-16 -42 0 -66 16 -42Z", roof)
                .Fill("M0 -66 16 -42H4Z", colour: 0x141A36, opacity: 0.3f)
                .Fill(Box(-3, -30, width: 4, height: 8), colour: 0xFFC46A)
                .Line("M0 -65V-76", colour: 0x3A3450, thickness: 1)
                .Fill("M0 -77 12 -73 0 -70Z", colour: 0xFFD766);
    }

    /// <summary>
    /// Fills the canvas from top to bottom with the colours in the order given. It covers what was
    /// drawn before, so it has to be the first call of a picture. Giving the last colour twice
    /// keeps the lower end of the gradient flat.
    /// </summary>
    private static Pen Sky(this Pen pen, params int[] colours) => pen.Frame(Canvas).VerticalGradient(Canvas, colours);

    /// <summary>
    /// Seven fixed points, so the star pattern is the same wherever it is used. The size of 3 is
    /// multiplied by the copy's scale, giving 2.1 to 3.6. Call it before the moon, mountains and
    /// clouds, so that they can hide the stars behind them.
    /// </summary>
    private static Pen Stars(this Pen pen) =>
        pen.DrawCopies(
            star => star.Spark(0, 0, size: 3),
            (-140, -74, Scale: 1, Turn: 0),
            (-48, -78, Scale: 0.7f, Turn: 0),
            (-34, -52, Scale: 1, Turn: 0),
            (72, -76, Scale: 1.2f, Turn: 0),
            (104, -58, Scale: 0.7f, Turn: 0),
            (142, -72, Scale: 1, Turn: 0),
            (-130, -22, Scale: 0.7f, Turn: 0)
        );

    /// <summary>
    /// The flat base is at y 4 and the shape is roughly 65 units wide, so large scales turn it into
    /// a bank: at 2.4, as in Tower, it spans about 156 units. The opacity of 0.9 lets a little of
    /// the background through.
    /// </summary>
    private static void Cloud(this Pen pen, int colour) =>
        pen.Fill("M-32 4Q-32 -5 -21 -4Q-18 -15 -6 -11Q4 -21 14 -9Q24 -11 25 -3Q34 -3 33 4Z", colour, opacity: 0.9f);

    /// <summary>
    /// The foot is at y 0 and the summit at y -58; the base is straight, so place it a little below
    /// the edge of the ground painted next. The shade comes after the cap so that the snow on the
    /// right flank is darkened too.
    /// </summary>
    private static void Peak(this Pen pen, int lit, int shade, int cap) =>
        pen.Fill("M-58 0 -24 -34 -16 -32 0 -58 22 -30 30 -30 60 0Z", lit)
            .Fill("M0 -58 18 -35 8 -38 2 -29 -6 -38 -15 -34Z", cap)
            .Fill("M0 -58 22 -30 30 -30 60 0H12L-2 -22 5 -36Z", shade, opacity: 0.7f);

    /// <summary>
    /// Sits on its origin. The shade polygon repeats the outline's corners (3, -17), (14, -9) and
    /// (17, 0), so a change to the right side is needed in both paths.
    /// </summary>
    private static void Boulder(this Pen pen, int lit, int shade) =>
        pen.Fill("M-16 0 -11 -13 3 -17 14 -9 17 0Z", lit).Fill("M3 -17 14 -9 17 0H-2L4 -8Z", shade);

    /// <summary>
    /// Two facets make the crystal look lit from the left: Light to Body on one side, Body to Dark
    /// on the other. At the foot the left facet runs on to x 1 while the right one starts at x 0,
    /// and this overlap keeps a gap from showing between them.
    /// </summary>
    private static void Shard(this Pen pen, IconMaterial material) =>
        pen.VerticalGradient("M-7 0 -10 -38 0 -54 1 0Z", material.Light, material.Body)
            .VerticalGradient("M0 -54 10 -38 7 0H0Z", material.Body, material.Dark);

    /// <summary>
    /// The darker patch on a crown repeats corners of the seven-sided polygon: 16 × sin 51.4° =
    /// 12.5 and 16 × cos 51.4° = 10 give its first point (12.5, -10). A new radius or number of
    /// corners therefore needs a new patch. The two lower crowns come before the upper one, which
    /// overlaps them and reaches y -46 - 16 × 1.15 = -64.4.
    /// </summary>
    private static void Tree(Pen pen) =>
        pen.Fill(Oval(5, 0, wide: 22, high: 4), colour: 0x3C6236, opacity: 0.4f)
            .VerticalGradient("M-5 0 -3 -30H3L5 0Z", 0x6C3C22, 0x96592F)
            .DrawCopies(
                crown =>
                    crown
                        .VerticalGradient(RegularPolygon(corners: 7, radius: 16), 0xFFB648, 0xE0702A)
                        .Fill("M12.5 -10 15.6 3.6 7 14.4H-7L4 4Z", colour: 0xB8481E, opacity: 0.5f),
                (-13, -32, Scale: 0.9f, Turn: 0),
                (13, -33, Scale: 0.95f, Turn: 0),
                (0, -46, Scale: 1.15f, Turn: 0)
            );

    /// <summary>
    /// Stacked like Pine, from the bottom up and just as tall, but with snow instead of a shaded
    /// side. The snow stays inside the triangle: at y -10 the half width is 20 × 16 / 26 = 12.3,
    /// and the snow's corner there is at x 12.
    /// </summary>
    private static void Fir(Pen pen) =>
        pen.Fill(Box(-3, -10, width: 6, height: 10), colour: 0x3A3450)
            .DrawCopies(
                tier =>
                    tier.VerticalGradient(Symmetric("M0 -26 20 0"), 0x3C7C90, 0x1E4A68)
                        .Fill("M0 -26 12 -10 4 -13 -2 -7 -7 -12 -15 -6Z", colour: 0xF0F8FF),
                (0, -8, Scale: 1, Turn: 0),
                (0, -23, Scale: 0.8f, Turn: 0),
                (0, -36, Scale: 0.6f, Turn: 0)
            );

    /// <summary>
    /// At moves to the hub at y -21, the foot of the cap, and its turn of 25 keeps the sails from
    /// standing as an upright cross. DrawAround then repeats one arm four times about that hub. The
    /// sails end the chain, because later calls would be drawn in the turned frame.
    /// </summary>
    private static void Windmill(Pen pen) =>
        pen.VerticalGradient("M-9 2 -6 -22H6L9 2Z", 0xFFF4DA, 0xD9C8A6)
            .Fill("M-8 -21 0 -31 8 -21Z", colour: 0x3C66B0)
            .Fill(Box(-2, -5, width: 4, height: 7), colour: 0x6C3C22)
            .At(0, -21, scale: 1, turn: 25)
            .DrawAround(4, sail =>
                sail.Fill(Box(0, -21, width: 5, height: 16), White).Line("M0 0V-21", colour: 0x6C3C22, thickness: 1.2f)
            );

    /// <summary>
    /// Stands on its origin, with the wall's top at y -52 and the battlements' crest at y -62, the
    /// height that counts when Tower stacks storeys. The parapet reaches x ±31 over a wall that is
    /// ±24 wide there, and so overhangs it. The two dark fills repeat the right-hand corners of
    /// wall and parapet and have to follow them. The window is painted after its halo so that it
    /// stays bright.
    /// </summary>
    private static void Storey(Pen pen) =>
        pen.VerticalGradient(Symmetric("M0 -52H24L28 0"), 0xA8B2D6, 0x6C78A8)
            .Fill("M8 -52H24L28 0H10Z", colour: 0x27325A, opacity: 0.4f)
            .Fill(Symmetric("M0 -62H5V-57H11V-62H19V-57H24V-62H31V-52L25 -46"), colour: 0xC0C8E6)
            .Fill("M11 -62H19V-57H24V-62H31V-52L25 -46H9Z", colour: 0x27325A, opacity: 0.35f)
            .Halo(0, -28, radius: 20, colour: 0xFFD766, opacity: 0.6f)
            .VerticalGradient(Symmetric("M0 -39Q6 -36 6 -29V-19"), 0xFFF6C2, 0xF3A62E)
            .BothSides(side => side.Line("M16 -36V-22M16 -33 20 -29 16 -26", colour: 0xFFD766, thickness: 1.4f));
}
