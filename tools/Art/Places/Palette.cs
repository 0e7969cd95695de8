namespace Orvane.Art.Places;

/// <summary>
/// What the building blocks of a place are painted with. Sunlight brightens paint, so these are darker than they show.
/// </summary>
/// <param name="Cover">What settles on top of things: moss, snow or ash.</param>
/// <param name="Accent">What glows.</param>
internal sealed record Palette(Paint Stone, Paint OtherStone, Paint Rock, Paint Cover, Paint Cloth, Paint Accent)
{
    public static readonly Palette Town = new(
        0xB3A488,
        0x9A938C,
        0x8E8C8A,
        0x6F9440,
        0xB02A2C,
        Paint.Glowing(0xFFC25A)
    );
    public static readonly Palette Fields = new(
        0xA69B87,
        0x84868E,
        0x85868C,
        0x66803F,
        0x2B4E92,
        Paint.Glowing(0xFFC25A)
    );
    public static readonly Palette Ice = new(
        0x7C8AA4,
        0x626F8E,
        0x566380,
        0xB0C8EC,
        0xA83238,
        Paint.Glowing(0x48C4C4, 0.2f)
    );
    public static readonly Palette Ember = new(
        0x504C5A,
        0x403E4C,
        0x383544,
        0x625E6C,
        0x8E1F24,
        Paint.Glowing(0xFF400C, 0.6f)
    );
    public static readonly Palette Dungeon = new(
        0x6C7082,
        0x585C70,
        0x505468,
        0x506A5C,
        0x74283A,
        Paint.Glowing(0xFF9040)
    );
    public static readonly Palette Tower = new(
        0x7E849E,
        0x686F8E,
        0x50566E,
        0x8088A4,
        0x48388C,
        Paint.Glowing(0xE88C2C, 0.36f)
    );

    public static readonly Paint Wood = 0x8A6238;
    public static readonly Paint Timber = 0x61432E;
    public static readonly Paint Ivory = 0xCFC4A6;
    public static readonly Paint Iron = new(Paint.Rgb(0x454854), 0.5f, 0.4f);
    public static readonly Paint Steel = Paint.Metallic(0xA9B4C8);
    public static readonly Paint Gold = new(Paint.Rgb(0xD9A23C), 0.5f, 0.55f);
}
