using System.Xml.Linq;

namespace Orvane.Art.Places;

/// <summary>People who watch from afar: a coat, a face and hair, seen as one of many.</summary>
internal static class Onlookers
{
    private const int Kinds = 5;

    /// <summary>One seat in so many stays empty.</summary>
    private const int EmptySeat = 4;

    private static readonly Paint[] Hair = [0x3A2A20, 0xB88A48, 0x6A4028];

    /// <summary>
    /// Rows of so many seats on a curve round the place, here and there an empty one. All copies of a row rise and
    /// cheer together, which costs no more than one figure.
    /// </summary>
    public static Prop[] Crowd(this Site site, int seats, float apart, float distance, params Paint[] clothes) =>
        [
            .. Enumerable
                .Range(0, Kinds)
                .Select(kind =>
                {
                    var row = site.Prop($"onlookers{kind}", () =>
                    {
                        for (int seat = 0; seat < seats; seat++)
                        {
                            float bearing = float.RadiansToDegrees((seat - (seats - 1) / 2f) * apart / distance);
                            if ((seat + kind) % EmptySeat != 0)
                            {
                                site.At(
                                    (Polar(bearing, distance) - Polar(0, distance)).Lifted(0),
                                    bearing + site.Roll(-20, 20),
                                    () => site.Onlooker(site.Pick(clothes), site.Pick(Hair), site.Roll() < 0.3f),
                                    site.Roll(1, 1.25f)
                                );
                            }
                        }
                    });
                    site.Enliven(row, new XElement("Spectators", new XAttribute("Turn", (float)kind / Kinds)));
                    return row;
                }),
        ];

    // Nobody sees them from behind, so they have no backs.
    private static void Onlooker(this Site site, Paint cloth, Paint hair, bool waves)
    {
        var skin = (Paint)0xE0B08C;
        Front(cloth, (0.27f, 0), (0.25f, 0.45f), (0.1f, 0.62f));
        Front(skin, (0.13f, 0.58f), (0.17f, 0.82f));
        Front(hair, (0.19f, 0.8f), (0.14f, 0.93f), (0, 0.97f));
        foreach (int side in BothSides)
        {
            Vector3 Beside(float aside, float height, float ahead) => new(side * aside, height, -ahead);
            Ring Sleeve(float aside, float height, float ahead, float radius) =>
                new(Beside(aside, height, ahead), radius) { Paint = cloth * 0.85f };
            var shoulder = Sleeve(0.19f, 0.48f, 0, 0.08f);
            site.Brush.Tube(
                waves
                    ?
                    [
                        shoulder,
                        Sleeve(0.32f, 0.83f, 0.09f, 0.07f),
                        new(Beside(0.36f, 0.96f, 0.12f), 0.05f) { Paint = skin },
                    ]
                    : [shoulder, Sleeve(0.34f, 0.2f, 0.1f, 0.06f)],
                sides: 3,
                capFirst: false,
                capLast: false
            );

            Vector3 Eyelid(float aside, float height) => Beside(aside, height, 0.175f - aside / 2);
            Vector3[] eye = [Eyelid(0.04f, 0.77f), Eyelid(0.075f, 0.77f), Eyelid(0.075f, 0.71f), Eyelid(0.04f, 0.71f)];
            site.Brush.With(0x2A1C18).Face(side < 0 ? [.. eye.Reverse()] : eye);
        }

        void Front(Paint paint, params (float Radius, float Height)[] profile) =>
            site
                .Brush.With(paint)
                .Loft(
                    [.. profile.Select(point => new Ring(Up(point.Height), point.Radius))],
                    4,
                    capFirst: false,
                    capLast: false,
                    arc: (165, 375)
                );
    }
}
