namespace Orvane.Art.Variants;

/// <summary>
/// What a monster is dyed in, from its darkest to its lightest paint, and what glows and drifts about it.
/// </summary>
internal sealed record Element(string Name, Paint Dark, Paint Light, int Glow, string Particle, Tint Tint)
{
    public static readonly Element[] All =
    [
        new("fire", 0x381014, 0xF07830, 0xFFA030, "flame", Tint.Fire),
        new("ice", 0x1C3870, 0xC4E8FF, 0x70E0FF, "shard", Tint.Ice),
        new("thunder", 0x282848, 0xF0D050, 0xFFF080, "bolt", Tint.Thunder),
        new("poison", 0x30203C, 0x98D038, 0xB0FF40, "mote", Tint.Poison),
        new("dark", 0x140C24, 0x9060D0, 0xE060FF, "flame", Tint.Dark),
    ];

    /// <summary>
    /// These, and that of the last lich, who stands on ground as dark and red as his old robe: his is a pale shroud,
    /// and his fire is cold.
    /// </summary>
    public static readonly Element[] Looks =
    [
        .. All,
        new("deathless", 0x988478, 0xFFF0D0, 0x58E8FF, "flame", Tint.Ice),
    ];

    // Light and dark stay where they are, so that face and gear can still be read.
    public Paint Dye(Paint paint)
    {
        float light = Vector3.Dot(paint.Colour, new(0.3f, 0.5f, 0.2f));
        return paint with
        {
            Colour =
                paint.Glow > 0.15f
                    ? Paint.Rgb(Glow) * MathF.Min(1, 0.3f + light)
                    : Vector3.Lerp(
                        paint.Colour,
                        Paint.Mix(Dark, Light, MathF.Min(1, light * 1.3f)).Colour,
                        paint.Metal > 0.4f ? 0.3f : 0.8f
                    ),
        };
    }
}
