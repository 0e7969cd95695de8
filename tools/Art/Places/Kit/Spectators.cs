using System.Xml.Linq;

namespace Orvane.Art.Places;

/// <summary>Spectators have few triangles, because players only see them from far away.</summary>
internal static class Spectators
{
    private const int Kinds = 5;

    private const int SeatsPerEmptySeat = 4;

    private static readonly Paint[] Hair = [0x3A2A20, 0xB88A48, 0x6A4028];

    /// <summary>
    /// Creates several different rows of spectators. Each row is a single prop, because the game would be slower if it
    /// had to animate each spectator separately.
    /// </summary>
    /// <param name="distance">
    /// Distance in metres from the spectators to the centre of the arena. The rows are curved around this centre.
    /// </param>
    public static Prop[] CreateSpectatorRows(
        this Site site,
        int seats,
        float seatWidth,
        float distance,
        params Paint[] clothes
    )
    {
        var rows = new Prop[Kinds];
        for (int kind = 0; kind < Kinds; kind++)
        {
            rows[kind] = site.CreateProp($"onlookers{kind}", () => AddRow(kind));

            // Each row starts to cheer at a different time.
            var cheering = new XElement("Spectators", new XAttribute("Turn", (float)kind / Kinds));
            site.AnimateProp(rows[kind], cheering);
        }

        return rows;

        void AddRow(int kind)
        {
            for (int seat = 0; seat < seats; seat++)
            {
                bool isEmpty = (seat + kind) % SeatsPerEmptySeat == 0;
                if (isEmpty)
                    continue;

                // The middle of the row is at the origin.
                float seatsFromMiddle = seat - (seats - 1) / 2f;
                float bearing = float.RadiansToDegrees(seatsFromMiddle * seatWidth / distance);
                var position = Polar(bearing, distance) - Polar(0, distance);
                site.BuildAt(
                    position.AtHeight(0),
                    bearing + site.RandomFloat(-20, 20),
                    () =>
                        site.AddSpectator(
                            site.PickRandom(clothes),
                            site.PickRandom(Hair),
                            isWaving: site.RandomFloat() < 0.3f
                        ),
                    scale: site.RandomFloat(1, 1.25f)
                );
            }
        }
    }

    /// <summary>Spectators have no back, because players only see the front.</summary>
    private static void AddSpectator(this Site site, Paint cloth, Paint hair, bool isWaving)
    {
        Paint skin = 0xE0B08C;
        AddFront(cloth, (0.27f, 0), (0.25f, 0.45f), (0.1f, 0.62f));
        AddFront(skin, (0.13f, 0.58f), (0.17f, 0.82f));
        AddFront(hair, (0.19f, 0.8f), (0.14f, 0.93f), (0, 0.97f));
        foreach (int side in BothSides)
        {
            AddArm(side);
            AddEye(side);
        }

        void AddFront(Paint paint, params (float Radius, float Height)[] profile) =>
            site
                .Shape.With(paint)
                .Loft(
                    [.. profile.Select(point => new Ring(Up(point.Height), point.Radius))],
                    sides: 4,
                    capFirst: false,
                    capLast: false,
                    arc: (165, 375)
                );

        void AddArm(int side)
        {
            var sleeve = cloth * 0.85f;
            var shoulder = new Ring(new(side * 0.19f, 0.48f, 0), radius: 0.08f) { Paint = sleeve };
            var raisedElbow = new Ring(new(side * 0.32f, 0.83f, -0.09f), radius: 0.07f) { Paint = sleeve };
            var raisedHand = new Ring(new(side * 0.36f, 0.96f, -0.12f), radius: 0.05f) { Paint = skin };
            var restingHand = new Ring(new(side * 0.34f, 0.2f, -0.1f), radius: 0.06f) { Paint = sleeve };
            Ring[] arm = isWaving ? [shoulder, raisedElbow, raisedHand] : [shoulder, restingHand];
            site.Shape.Tube(arm, sides: 3, capFirst: false, capLast: false);
        }

        void AddEye(int side)
        {
            Vector3[] corners =
            [
                PointAt(0.04f, 0.77f),
                PointAt(0.075f, 0.77f),
                PointAt(0.075f, 0.71f),
                PointAt(0.04f, 0.71f),
            ];
            site.Shape.With(0x2A1C18).Face(side < 0 ? [.. corners.Reverse()] : corners);

            Vector3 PointAt(float across, float height) => new(side * across, height, across / 2 - 0.175f);
        }
    }
}
