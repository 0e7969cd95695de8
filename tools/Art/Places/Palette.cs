namespace Orvane.Art.Places;

/// <summary>What the building blocks of a place are painted with. Sunlight brightens paint, so these are darker than they show.</summary>
/// <param name="Cover">What settles on top of things: moss, snow or ash.</param>
/// <param name="Accent">What glows.</param>
internal sealed record Palette(Paint Stone, Paint OtherStone, Paint Rock, Paint Cover, Paint Cloth, Paint Accent)
{
    public static readonly Palette Town = new(0xB3A488, 0x9A938C, 0x8E8C8A, 0x6F9440, 0xB02A2C, Paint.Glowing(0xFFC25A));
    public static readonly Palette Fields = new(0xA69B87, 0x84868E, 0x85868C, 0x6F8F3E, 0x2B4E92, Paint.Glowing(0xFFC25A));
    public static readonly Palette Ice = new(0x7F93B2, 0x64789E, 0x4F6288, 0xC2D4EC, 0xA83238, Paint.Glowing(0x2FC9C4, 0.3f));
    public static readonly Palette Ember = new(0x564C68, 0x433C56, 0x3A334C, 0x6A6078, 0x8E1F24, Paint.Glowing(0xFF5A14, 0.7f));
    public static readonly Palette Dungeon = new(0x626C90, 0x4C5578, 0x454C6A, 0x456A62, 0x7C2236, Paint.Glowing(0xFFB04A));
    public static readonly Palette Tower = new(0x8890B4, 0x6C76A2, 0x4E5682, 0x8A92B8, 0x40308C, Paint.Glowing(0xE8A232, 0.42f));

    public static readonly Paint Wood = 0x8A6238;
    public static readonly Paint Timber = 0x553826;
    public static readonly Paint Bone = 0xCFC4A6;
    public static readonly Paint Iron = new(Paint.Rgb(0x454854), 0.5f, 0.4f);
    public static readonly Paint Steel = Paint.Metallic(0xA9B4C8);
    public static readonly Paint Gold = new(Paint.Rgb(0xD9A23C), 0.5f, 0.55f);
}
