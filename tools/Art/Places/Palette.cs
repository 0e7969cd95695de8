namespace Orvane.Art.Places;

/// <summary>
/// The colours of all objects in one kind of place. They are darker than they appear in the game, because sunlight
/// makes them brighter.
/// </summary>
/// <param name="Stone">Most stones of walls and paving.</param>
/// <param name="OtherStone">
/// Second colour of stones. Many stones have a colour between this one and <paramref name="Stone"/>.
/// </param>
/// <param name="Rock">Natural rocks.</param>
/// <param name="Cover">Moss, snow or ash on top of rocks and walls.</param>
/// <param name="Cloth">Banners, carpets and awnings.</param>
/// <param name="Glow">Runes, crystals and other things that glow.</param>
internal sealed record Palette(Paint Stone, Paint OtherStone, Paint Rock, Paint Cover, Paint Cloth, Paint Glow)
{
    public static readonly Palette Town = new(
        Stone: 0xB3A488,
        OtherStone: 0x9A938C,
        Rock: 0x8E8C8A,
        Cover: 0x6F9440,
        Cloth: 0xB02A2C,
        Glow: Paint.Glowing(0xFFC25A)
    );
    public static readonly Palette Fields = new(
        Stone: 0xA69B87,
        OtherStone: 0x84868E,
        Rock: 0x85868C,
        Cover: 0x66803F,
        Cloth: 0x2B4E92,
        Glow: Paint.Glowing(0xFFC25A)
    );
    public static readonly Palette Ice = new(
        Stone: 0x7C8AA4,
        OtherStone: 0x626F8E,
        Rock: 0x566380,
        Cover: 0xB0C8EC,
        Cloth: 0xA83238,
        Glow: Paint.Glowing(0x48C4C4, glow: 0.2f)
    );
    public static readonly Palette Ember = new(
        Stone: 0x504C5A,
        OtherStone: 0x403E4C,
        Rock: 0x383544,
        Cover: 0x625E6C,
        Cloth: 0x8E1F24,
        Glow: Paint.Glowing(0xFF400C, glow: 0.6f)
    );
    public static readonly Palette Dungeon = new(
        Stone: 0x6C7082,
        OtherStone: 0x585C70,
        Rock: 0x505468,
        Cover: 0x506A5C,
        Cloth: 0x74283A,
        Glow: Paint.Glowing(0xFF9040)
    );
    public static readonly Palette Tower = new(
        Stone: 0x7E849E,
        OtherStone: 0x686F8E,
        Rock: 0x50566E,
        Cover: 0x8088A4,
        Cloth: 0x48388C,
        Glow: Paint.Glowing(0xE88C2C, glow: 0.36f)
    );

    public static readonly Paint Wood = 0x8A6238;
    public static readonly Paint Timber = 0x61432E;
    public static readonly Paint Ivory = 0xCFC4A6;
    public static readonly Paint Iron = new(Paint.Rgb(0x454854), Metal: 0.5f, Gloss: 0.4f);
    public static readonly Paint Steel = Paint.Metallic(0xA9B4C8);
    public static readonly Paint Gold = new(Paint.Rgb(0xD9A23C), Metal: 0.5f, Gloss: 0.55f);
}
