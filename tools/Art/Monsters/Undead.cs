namespace Orvane.Art.Monsters;

/// <summary>Monsters of bare bones.</summary>
internal abstract class Undead(string name, Skeleton bones, float shadowRadius) : Biped(name, bones, shadowRadius)
{
    protected static readonly Paint Bone = new(Paint.Rgb(0xEFE4C6), Gloss: 0.25f);

    /// <summary>30 cm tall, with a scowl and a spark in each socket.</summary>
    protected void Skull(Paint spark)
    {
        Use(Bone, "head")
            .Loft(
                [
                    Cut(5, 4, 7.5f, 9, 5),
                    Cut(9, 3, 9, 10.5f, 8),
                    Cut(11.5f, 2, 13.5f, 12, 11),
                    Cut(17, 1, 13.2f, 12.6f, 13.5f),
                    Cut(23, 1, 14, 13.4f, 14),
                    Cut(28, 0.5f, 11, 10.5f, 11.5f),
                    Cut(31, 0, 5, 5, 6),
                ],
                12
            );
        Mark(Ink, (0, 13.6f), (-2, 9.6f), (2, 9.6f));
        BothSides(() =>
        {
            Mark(Ink, (2, 17.4f), (2.8f, 14.2f), (6.5f, 12.8f), (10.2f, 14.4f), (11, 18), (10.4f, 21.2f), (6, 19.8f));
            Use(spark).Ball(Front(6.2f, 16.4f, -0.3f), new(2.3f, 2.3f, 1.2f), 6, 3);
            Use(Bone)
                .Tube(
                    [Round(Front(0.8f, 18.8f), 1.2f), Round(Front(6, 21.2f), 1.9f), Round(Front(11.8f, 22.4f), 1.2f)],
                    4
                );
            Teeth(4.2f, 12.4f, "head");
            Teeth(1, 12.2f, "jaw");
            Use(Bone * 0.92f, "jaw")
                .Tube(
                    [
                        Round(new(10, 10, 0), 1.6f),
                        Round(new(9, 1, 3), 2.4f),
                        Round(new(5, -1.6f, 10.5f), 2.6f),
                        Round(new(0, -2, 12), 2.8f),
                    ],
                    4
                );
        });
        Use(Ink, "head").Ball(new(0, 4, 3), new(7, 4, 7), 6, 2);
    }

    /// <summary>A long bone with a knob at each end.</summary>
    protected void Shaft(string bone, Vector3 from, Vector3 to, float radius)
    {
        (float Share, float Size)[] profile = [(-0.04f, 1), (0.06f, 1.8f), (0.25f, 1), (0.78f, 0.9f), (0.95f, 1.6f)];
        Use(Bone, bone).Tube([.. profile.Select(at => Round(Vector3.Lerp(from, to, at.Share), radius * at.Size))], 5);
    }

    /// <summary>Pairs of ribs around a dark hollow, from that height downwards.</summary>
    protected void Ribs(float top, float gap, params float[] widths)
    {
        Use(Ink, "chest")
            .Ball(
                new(0, top - gap * (widths.Length - 1) / 2, 0),
                new(widths.Max() * 0.7f, gap * widths.Length / 2, widths.Max() * 0.5f),
                6,
                3
            );
        Use(Bone)
            .Rod(
                new(0, top, widths[0] * 0.7f),
                new(0, top - gap * (widths.Length - 1.2f), widths.Max() * 0.8f),
                gap * 0.42f,
                gap * 0.25f,
                4
            );
        foreach (var (rib, width) in widths.Index())
        {
            Vector3[] path =
            [
                new(0, 0.1f, -0.6f),
                new(0.8f, 0.05f, -0.45f),
                new(1, -0.08f, 0.15f),
                new(0.62f, -0.16f, 0.66f),
                new(0.05f, -0.02f, 0.78f),
            ];
            var rings = path.Select(point => Round(point * width + Vector3.UnitY * (top - rib * gap), gap * 0.32f))
                .ToList();
            BothSides(() => Body.Tube(rings, 4, Vector3.UnitY, false, false));
        }
    }

    private void Teeth(float y, float z, string bone)
    {
        for (int tooth = 0; tooth < 2; tooth++)
        {
            Use(Ivory, bone)
                .Box(
                    new(1.6f + tooth * 3.1f, y, z - tooth * 1.3f),
                    new(2.6f, 2.9f, 2),
                    Turns.Euler(0, 10 + tooth * 25)
                );
        }
    }
}
