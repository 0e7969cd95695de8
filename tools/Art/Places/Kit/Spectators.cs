/*
 * Models curved rows of seated onlookers as animated props. CreateSpectatorRows makes one prop per
 * kind, and its local AddRow places a spectator on each seat that is not left empty. AddSpectator
 * picks the colours and pose once, then hands them to the methods for body, arms, face and
 * headwear so that the parts match. A figure has its seat at height 0 and faces +z, and the part
 * methods use fixed measurements in that space, so moving one part usually means moving those that
 * touch it.
 */
using System.Xml.Linq;

namespace Orvane.Art.Places;

/// <summary>Seated townspeople. They have few triangles, because players only see them from far away.</summary>
internal static class Spectators
{
    private const int Kinds = 5;

    /// <summary>
    /// One seat in this many stays empty.
    /// </summary>
    private const int SeatsPerEmptySeat = 4;

    private static readonly Paint[] Skins = [0xE0B08C, 0xD09A72, 0xE8BE9E, 0x9A6844];

    private static readonly Paint[] HairColours = [0x3A2A20, 0xB08040, 0x6A4028, 0x8C4A24, 0x8A8680];

    private static readonly Paint[] Clothes =
    [
        0x8A2E30,
        0x35557F,
        0x5A7040,
        0xC4B28C,
        0xA8743A,
        0x63487A,
        0x3F7474,
        0x6E5440,
        0x9C9088,
        0xB07070,
    ];

    private static readonly Paint Linen = 0xD4C6A6;
    private static readonly Paint Leather = 0x4E3626;
    private static readonly Paint Straw = 0xC09C50;

    /// <summary>
    /// Creates several different rows of spectators. Each row is a single prop, because the game would be slower if it
    /// had to animate each spectator separately.
    /// </summary>
    /// <param name="distance">
    /// Distance in metres from the spectators to the centre of the arena. The rows are curved around this centre.
    /// </param>
    public static Prop[] CreateSpectatorRows(this Site site, int seats, float seatWidth, float distance)
    {
        var rows = new Prop[Kinds];
        for (int kind = 0; kind < Kinds; kind++)
        {
            rows[kind] = site.CreateProp($"onlookers{kind}", () => AddRow(kind));

            // Each row starts to cheer at a different time.
            var cheering = new XElement("Spectators", new XAttribute("Turn", (float)kind / Kinds));
            // Turn is the row's share of a full cycle: 0, 0.2, 0.4, 0.6 and 0.8 for five kinds.
            // The cast is needed because integer division would give 0 for each.
            site.AnimateProp(rows[kind], cheering);
        }

        return rows;

        void AddRow(int kind)
        {
            for (int seat = 0; seat < seats; seat++)
            {
                // Adding the kind shifts the gaps, so that rows side by side do not match. Kind 0
                // leaves out seats 0, 4 and 8, and kind 1 leaves out 3 and 7.
                bool isEmpty = (seat + kind) % SeatsPerEmptySeat == 0;
                if (isEmpty)
                    continue;

                // The middle of the row is at the origin.
                float seatsFromMiddle = seat - (seats - 1) / 2f;
                // Arc length divided by radius is an angle in radians. With 5 seats of 0.6 at
                // distance 30, the last seat is 2 from the middle, so 1.2 / 30 = 0.04 radians,
                // about 2.3 degrees. An even number of seats puts the middle between two of them.
                float bearing = float.RadiansToDegrees(seatsFromMiddle * seatWidth / distance);
                var position = Polar(bearing, distance) - Polar(0, distance);
                // A figure faces away from the centre at its own bearing, so 180 turns it towards
                // the arena. The random part keeps heads from lining up.
                site.BuildAt(
                    position.AtHeight(0),
                    bearing + 180 + site.RandomFloat(-20, 20),
                    site.AddSpectator,
                    scale: site.RandomFloat(0.95f, 1.2f)
                );
            }
        }
    }

    private static void AddSpectator(this Site site)
    {
        var skin = site.PickRandom(Skins);
        var hair = site.PickRandom(HairColours);
        var clothes = site.PickRandom(Clothes);
        // Drawn once and passed on, because raised arms and an open mouth must go together.
        bool isCheering = site.RandomFloat() < 0.35f;

        site.AddBody(clothes);
        site.AddArms(clothes * 0.9f, skin, isCheering);
        site.AddFace(skin, hair, hasBeard: site.RandomFloat() < 0.25f, isCheering);
        site.AddHeadwear(hair);
    }

    private static void AddBody(this Site site, Paint clothes)
    {
        site.AddFront(
            new Ring(Up(0), Side: 0.18f, Front: 0.16f, Back: 0.1f) { Paint = clothes * 0.75f },
            new Ring(Up(0.45f), Side: 0.25f, Front: 0.15f, Back: 0.1f) { Paint = clothes },
            new Ring(Up(0.58f), Side: 0.08f, Front: 0.08f, Back: 0.08f) { Paint = clothes }
        );

        // The shirt shows above the jacket.
        var shirt = site.Shape.With(Linen);
        // These points lie about 0.01 in front of the jacket, whose front is at 0.15 at height
        // 0.45. Any further back and the jacket would hide the shirt.
        shirt.Face(
            new(0.055f, 0.55f, 0.105f),
            new(-0.055f, 0.55f, 0.105f),
            new(-0.05f, 0.45f, 0.16f),
            new(0.05f, 0.45f, 0.16f)
        );
        shirt.Face(new(0.05f, 0.45f, 0.16f), new(-0.05f, 0.45f, 0.16f), new(0, 0.24f, 0.168f));
        site.AddPatch(Leather, middle: 0, width: 0.28f, bottom: 0.09f, top: 0.14f, depth: 0.165f);

        // Picked before the loop so that both legs get the same colour.
        var legs = site.PickRandom(Leather, clothes * 0.7f, 0x5A5650, 0x3C4658);
        foreach (int side in BothSides)
        {
            // The thigh runs forward from the hip to the knee at z 0.42, then the shin drops below
            // the seat to -0.38. Multiplying x by the side mirrors the leg.
            site.Shape.Tube(
                [
                    new Ring(new(side * 0.1f, 0.08f, 0.05f), radius: 0.1f) { Paint = legs },
                    new Ring(new(side * 0.12f, 0.09f, 0.42f), radius: 0.08f) { Paint = legs },
                    new Ring(new(side * 0.12f, -0.38f, 0.46f), radius: 0.06f) { Paint = Leather },
                ],
                sides: 3,
                front: Vector3.UnitX,
                capFirst: false,
                capLast: false
            );
        }
    }

    private static void AddArms(this Site site, Paint sleeve, Paint skin, bool isCheering)
    {
        foreach (int side in BothSides)
        {
            // Cheering hands rise to 0.96, above the top ring of the head at 0.92. Resting hands
            // lie at 0.19, just above the thighs, whose upper side is near 0.17.
            var (elbow, hand) = isCheering
                ? (new Vector3(side * 0.36f, 0.6f, 0.06f), new Vector3(side * 0.3f, 0.96f, 0.1f))
                : (new Vector3(side * 0.3f, 0.24f, 0.06f), new Vector3(side * 0.12f, 0.19f, 0.34f));
            site.Shape.Tube(
                [
                    new Ring(new(side * 0.2f, 0.47f, 0), radius: 0.08f) { Paint = sleeve },
                    new Ring(elbow, radius: 0.065f) { Paint = sleeve },
                    new Ring(hand, radius: 0.05f) { Paint = skin },
                ],
                sides: 3,
                front: Vector3.UnitX,
                capFirst: false,
                capLast: false
            );
        }
    }

    private static void AddFace(this Site site, Paint skin, Paint hair, bool hasBeard, bool isCheering)
    {
        // A beard is only a change of colour on the lowest ring; the ring at 0.72 is skin again.
        site.AddFront(
            new Ring(Up(0.57f), radius: 0.085f) { Paint = hasBeard ? hair : skin * 0.85f },
            new Ring(Up(0.72f), radius: 0.155f) { Paint = skin },
            new Ring(Up(0.92f), radius: 0.14f) { Paint = skin }
        );
        // Just beyond the widest head ring, 0.155, so that the features are not buried in the
        // face.
        const float depth = 0.157f;
        // A cheering mouth opens downwards: the top stays at 0.7 while the height grows from 0.015
        // to 0.04.
        site.AddPatch(0x7A3A30, middle: 0, width: 0.06f, bottom: isCheering ? 0.66f : 0.685f, top: 0.7f, depth);
        foreach (int side in BothSides)
        {
            float middle = side * 0.056f;
            site.AddPatch(0xE8DCCC, middle, width: 0.052f, bottom: 0.755f, top: 0.805f, depth);
            // The extra 0.002 keeps the pupil in front of the white of the eye, as two patches at
            // one depth would flicker. The factor 0.93 moves it slightly towards the nose.
            site.AddPatch(0x2A1C18, middle * 0.93f, width: 0.028f, bottom: 0.755f, top: 0.805f, depth + 0.002f);
            site.AddPatch(hair * 0.6f, middle, width: 0.056f, bottom: 0.825f, top: 0.84f, depth);
        }
    }

    private static void AddHeadwear(this Site site, Paint hair)
    {
        // The front edge is higher than the back edge.
        var tilt = Turns.Euler(pitch: -24, yaw: 0);
        // One draw decides everything, so a hood and a hat never meet: below 0.15 is a hood, up to
        // 0.45 long hair, up to 0.8 short hair, and above that short hair with a hat.
        float kind = site.RandomFloat();
        bool hasHood = kind < 0.15f;
        bool hasHat = kind > 0.8f;
        var paint = hasHood ? site.PickRandom(Clothes) : hair;
        site.Shape.With(paint)
            .Loft(
                [
                    new Ring(new(0, 0.8f, -0.02f), radius: hasHood ? 0.2f : 0.18f) { Turn = tilt },
                    new Ring(new(0, 0.95f, -0.03f), radius: 0.13f) { Turn = tilt },
                ],
                sides: 6,
                capFirst: false
            );
        // The profile is a wide, nearly flat brim from radius 0.3 to 0.15, then a cone that closes
        // at radius 0.
        if (hasHat)
            site.Shape.With(Straw).Lathe(Up(0.9f), sides: 7, (0.3f, 0), (0.15f, 0.04f), (0, 0.17f));

        bool hasLongHair = kind < 0.45f;
        // Hoods come this way too, and paint is then the cloth colour, so the hood continues down
        // behind the neck. The patch is wider than the head and set behind its middle, so it shows
        // on both sides.
        if (hasLongHair)
            site.AddPatch(paint * 0.85f, middle: 0, width: 0.37f, bottom: 0.5f, top: 0.85f, depth: -0.05f);
    }

    /// <summary>Spectators have no back, because players only see the front.</summary>
    private static void AddFront(this Site site, params Ring[] rings) =>
        site.Shape.Loft(rings, sides: 5, capFirst: false, capLast: false, arc: (-35, 215));

    /// <summary>Adds a rectangle that is only visible from the front.</summary>
    private static void AddPatch(
        this Site site,
        Paint paint,
        float middle,
        float width,
        float bottom,
        float top,
        float depth
    )
    {
        float left = middle - width / 2;
        float right = middle + width / 2;
        // The order of the corners makes the patch face +z; reversing it would show the patch only
        // from behind.
        site.Shape.With(paint)
            .Face(new(right, top, depth), new(left, top, depth), new(left, bottom, depth), new(right, bottom, depth));
    }
}
