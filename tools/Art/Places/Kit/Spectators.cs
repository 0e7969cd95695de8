using System.Xml.Linq;

namespace Orvane.Art.Places;

/// <summary>
/// People in the stands of an arena. They are simple models, because players only see them from far away.
/// </summary>
internal static class Spectators
{
    private const int Kinds = 5;

    /// <summary>One of this many seats is empty. In each row it is another one.</summary>
    private const int EmptySeat = 4;

    private static readonly Paint[] Hair = [0x3A2A20, 0xB88A48, 0x6A4028];

    /// <summary>
    /// Creates several rows of seated people. Each row is a prop that is curved around the centre of the place. All
    /// copies of a row stand up and cheer together, which costs no more than one figure.
    /// </summary>
    public static Prop[] CreateSpectatorRows(
        this Site site,
        int seats,
        float apart,
        float distance,
        params Paint[] clothes
    ) =>
        [
            .. Enumerable
                .Range(0, Kinds)
                .Select(kind =>
                {
                    var row = site.CreateProp($"onlookers{kind}", () =>
                    {
                        for (int seat = 0; seat < seats; seat++)
                        {
                            float bearing = float.RadiansToDegrees((seat - (seats - 1) / 2f) * apart / distance);
                            if ((seat + kind) % EmptySeat != 0)
                            {
                                site.BuildAt(
                                    (Polar(bearing, distance) - Polar(0, distance)).AtHeight(0),
                                    bearing: bearing + site.RandomFloat(-20, 20),
                                    () =>
                                        site.AddSpectator(
                                            site.PickRandom(clothes),
                                            site.PickRandom(Hair),
                                            site.RandomFloat() < 0.3f
                                        ),
                                    scale: site.RandomFloat(1, 1.25f)
                                );
                            }
                        }
                    });
                    site.AnimateProp(row, new XElement("Spectators", new XAttribute("Turn", (float)kind / Kinds)));
                    return row;
                }),
        ];

    /// <summary>Adds a person without a back, because nobody sees them from behind.</summary>
    private static void AddSpectator(this Site site, Paint cloth, Paint hair, bool waves)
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
            var shoulder = Sleeve(aside: 0.19f, height: 0.48f, ahead: 0, radius: 0.08f);
            site.Shape.Tube(
                waves
                    ?
                    [
                        shoulder,
                        Sleeve(aside: 0.32f, height: 0.83f, ahead: 0.09f, radius: 0.07f),
                        new(Beside(aside: 0.36f, height: 0.96f, ahead: 0.12f), radius: 0.05f) { Paint = skin },
                    ]
                    : [shoulder, Sleeve(aside: 0.34f, height: 0.2f, ahead: 0.1f, radius: 0.06f)],
                sides: 3,
                capFirst: false,
                capLast: false
            );

            Vector3 Eyelid(float aside, float height) => Beside(aside, height, ahead: 0.175f - aside / 2);
            Vector3[] eye =
            [
                Eyelid(aside: 0.04f, height: 0.77f),
                Eyelid(aside: 0.075f, height: 0.77f),
                Eyelid(aside: 0.075f, height: 0.71f),
                Eyelid(aside: 0.04f, height: 0.71f),
            ];
            site.Shape.With(0x2A1C18).Face(side < 0 ? [.. eye.Reverse()] : eye);
        }

        void Front(Paint paint, params (float Radius, float Height)[] profile) =>
            site
                .Shape.With(paint)
                .Loft(
                    [.. profile.Select(point => new Ring(Up(point.Height), point.Radius))],
                    sides: 4,
                    capFirst: false,
                    capLast: false,
                    arc: (165, 375)
                );
    }
}
