namespace Orvane.Art.Variants;

/// <summary>The colours of monsters with an element, such as fire.</summary>
/// <param name="Glow">Colour of glowing surfaces and of the particles around the monster, as 0xRRGGBB.</param>
/// <param name="Particle">Look of the particles, such as "flame".</param>
/// <param name="Tint">Colours of the monster's attack effects.</param>
internal sealed record Element(string Name, Paint Dark, Paint Light, int Glow, string Particle, Tint Tint)
{
    public static readonly Element[] All =
    [
        new("fire", Dark: 0x381014, Light: 0xF07830, Glow: 0xFFA030, Particle: "flame", Tint: Tint.Fire),
        new("ice", Dark: 0x1C3870, Light: 0xC4E8FF, Glow: 0x70E0FF, Particle: "shard", Tint: Tint.Ice),
        new("thunder", Dark: 0x282848, Light: 0xF0D050, Glow: 0xFFF080, Particle: "bolt", Tint: Tint.Thunder),
        new("poison", Dark: 0x30203C, Light: 0x98D038, Glow: 0xB0FF40, Particle: "mote", Tint: Tint.Poison),
        new("dark", Dark: 0x140C24, Light: 0x9060D0, Glow: 0xE060FF, Particle: "flame", Tint: Tint.Dark),
    ];

    public static readonly Element[] AllWithDeathless =
    [
        .. All,
        new("deathless", Dark: 0x988478, Light: 0xFFF0D0, Glow: 0x58E8FF, Particle: "flame", Tint: Tint.Ice),
    ];

    public Paint Dye(Paint paint)
    {
        float brightness = Vector3.Dot(paint.Colour, new(0.3f, 0.5f, 0.2f));
        bool glows = paint.Glow > 0.15f;
        if (glows)
            return paint with { Colour = Paint.Rgb(Glow) * MathF.Min(1, 0.3f + brightness) };

        var elementColour = Paint.Mix(Dark, Light, MathF.Min(1, brightness * 1.3f)).Colour;
        float dyeShare = paint.Metal > 0.4f ? 0.3f : 0.8f;
        return paint with { Colour = Vector3.Lerp(paint.Colour, elementColour, dyeShare) };
    }
}
