/*
 * Describes five kinds of place as fixed sets of colours, drawings and flags, and supplies the Mix
 * with which colours are blended. Colours are whole numbers of the form 0xRRGGBB. The painting
 * picks regions by their position in a chapter and mixes their tones across the borders; the stage
 * template takes its tints for lights, clouds and motes from the same records. The properties can
 * be set only during initialization, so the shared instances can be used by several chapters.
 */
using Orvane.Art.Icons;

namespace Orvane.Art.Maps;

/// <summary>A lit side, a side in shade and a cap or accent.</summary>
public readonly record struct Tones(int Lit, int Shade, int Top);

/// <summary>How one kind of place looks from afar.</summary>
public sealed record Region
{
    /// <summary>
    /// Of the five places here, the one with HasSun. The painting leaves out stars where its land
    /// lies and may draw the sun for it.
    /// </summary>
    public static readonly Region Fields = new()
    {
        Zenith = 0x2F6FC4,
        Sky = 0x8CC4EE,
        Haze = 0xFFEBC0,
        Cloud = 0xFFFFFF,
        Light = 0xFFF2B8,
        Peaks = new(0x9DB0D8, 0x6478B4, 0xFFF8EC),
        Ground = new(0xB6CC5E, 0x5E9648, 0x1F4A3C),
        Rock = new(0xD8B88C, 0x92705C, 0xC4D468),
        Water = new(0x7AD8F0, 0x2E86CC, 0xE8DCA4),
        Road = new(0xF8E4B0, 0xB08850, 0xD8B87C),
        Walls = new(0xF4E8CC, 0xB8A088, 0x3468B8),
        Trees = [Props.Oak, Props.Oak, Props.Maple, Props.Spruce],
        Scenery = [Props.Cottage, Props.Wheat, Props.Wheat, Props.Boulders],
        Lair = Landmarks.Camp,
        Mote = 0xFFF4B0,
        HasSun = true,
    };

    /// <summary>
    /// The ground is almost white, so the road is darker than the land, the reverse of Fields. With
    /// neither sun nor moon, its sky gets stars and the aurora.
    /// </summary>
    public static readonly Region Ice = new()
    {
        Zenith = 0x182C6C,
        Sky = 0x5C8CD4,
        Haze = 0xE0F4FF,
        Cloud = 0xE8F2FF,
        Light = 0x7CFFE8,
        Peaks = new(0xA4C4F0, 0x5478C4, 0xFFFFFF),
        Ground = new(0xF4FAFF, 0xA4C0EC, 0x34508C),
        Rock = new(0x9CC8F0, 0x5480C4, 0xFFFFFF),
        Water = new(0xA0F0F4, 0x3C98D4, 0xFFFFFF),
        Road = new(0x98A4CC, 0x54649C, 0xD8E0F4),
        Walls = new(0xE8F6FF, 0x8CB4E4, 0x28B4C8),
        Trees = [Props.SnowFir],
        Scenery = [Props.Crystals, Props.Crystals, Props.Boulders, Props.Crag],
        Lair = Landmarks.Spires,
        Mote = 0xFFFFFF,
        HasAurora = true,
    };

    /// <summary>
    /// The lit tone of the water is fire, and WaterGlows also swaps the firs of the near edge for
    /// jagged shapes.
    /// </summary>
    public static readonly Region Ember = new()
    {
        Zenith = 0x1C1034,
        Sky = 0x6C2C58,
        Haze = 0xF87840,
        Cloud = 0x5C3050,
        Light = 0xFF8C30,
        Peaks = new(0x6C3C60, 0x381C44, 0x8C4858),
        Ground = new(0x7C5470, 0x40305C, 0x180E28),
        Rock = new(0x74506C, 0x342448, 0x8C6078),
        Water = new(0xFFE070, 0xF4581C, 0x281430),
        Road = new(0xC89C90, 0x402440, 0x98707C),
        Walls = new(0x6C5880, 0x342850, 0xC83828),
        Trees = [Props.Spike, Props.Spike, Props.DeadTree],
        Scenery = [Props.Vent, Props.Vent, Props.Crag, Props.Boulders],
        Lair = Landmarks.Volcano,
        Mote = 0xFFA848,
        WaterGlows = true,
    };

    public static readonly Region Dungeon = new()
    {
        Zenith = 0x141A44,
        Sky = 0x4C448C,
        Haze = 0xD88898,
        Cloud = 0x74689C,
        Light = 0x5CF0D8,
        Peaks = new(0x645C9C, 0x34306C, 0x9C84B0),
        Ground = new(0x6C80A0, 0x3C4C7C, 0x141C3C),
        Rock = new(0x8088B4, 0x444C7C, 0x748CA8),
        Water = new(0x7CE8D8, 0x28809C, 0x2C3860),
        Road = new(0xC0BCCC, 0x383C68, 0x8C8CB0),
        Walls = new(0xA4ACD0, 0x586090, 0x583C8C),
        Trees = [Props.DarkFir, Props.DarkFir, Props.DeadTree],
        Scenery = [Props.Graves, Props.Graves, Props.Ruin, Props.Boulders],
        Lair = Landmarks.Crypt,
        Mote = 0x8CFFE8,
        HasMoon = true,
    };

    /// <summary>
    /// Shares HasMoon with Dungeon. The painting draws at most one moon, even when two such places
    /// meet in a chapter.
    /// </summary>
    public static readonly Region Tower = new()
    {
        Zenith = 0x1C2060,
        Sky = 0x6858AC,
        Haze = 0xF4B8B8,
        Cloud = 0xC8B4E0,
        Light = 0xFFD766,
        Peaks = new(0x988CCC, 0x544C98, 0xF4E0F0),
        Ground = new(0xACA8D8, 0x6864AC, 0x242458),
        Rock = new(0xB4ACD8, 0x645C9C, 0xC8C0EC),
        Water = new(0xC8D8FF, 0x6480E0, 0x504C90),
        Road = new(0xF4E4C8, 0x645890, 0xC8B4B0),
        Walls = new(0xE4E0F8, 0x8884BC, 0x384498),
        Trees = [Props.Cypress, Props.Cypress, Props.Blossom],
        Scenery = [Props.Obelisk, Props.Ruin, Props.Obelisk, Props.Crag],
        Lair = Landmarks.Spire,
        Mote = 0xFFE8A0,
        HasMoon = true,
    };

    /// <summary>
    /// A colour left out of an initializer stays 0, which is black, and nothing reports it. A new
    /// region should therefore set each colour and each set of tones.
    /// </summary>
    public int Zenith { get; init; }
    public int Sky { get; init; }

    /// <summary>The air at the horizon, which everything far away fades into.</summary>
    public int Haze { get; init; }

    /// <summary>
    /// Serves twice: blended into the painted clouds and as the tint of the drifting cloud sprites.
    /// </summary>
    public int Cloud { get; init; }

    /// <summary>What shines here: windows, runes, fire.</summary>
    public int Light { get; init; }

    public int Mote { get; init; }
    /// <summary>
    /// The third tone caps the summit; half mixed with the shade, it also colours the cap's far
    /// side. Haze is mixed in when the peaks are painted.
    /// </summary>
    public Tones Peaks { get; init; }

    /// <summary>The third tone is that of shadows and of the near edge.</summary>
    public Tones Ground { get; init; }

    public Tones Rock { get; init; }

    /// <summary>The third tone is the shore's.</summary>
    public Tones Water { get; init; }

    /// <summary>
    /// The third tone is that of the loose stones strewn along the road.
    /// </summary>
    public Tones Road { get; init; }
    public Tones Walls { get; init; }
    public Action<Pen, Region>[] Trees { get; init; } = [];
    public Action<Pen, Region>[] Scenery { get; init; } = [];

    /// <summary>Where its boss lives.</summary>
    public Action<Pen, Region> Lair { get; init; } = Landmarks.Keep;

    public bool HasSun { get; init; }
    public bool HasMoon { get; init; }
    public bool HasAurora { get; init; }
    public bool WaterGlows { get; init; }

    /// <summary>
    /// Works on the three bytes one by one; the shift binds before the &amp;, and the product
    /// before the shift. The shifted bytes don't overlap, so their sum is the colour. Share is held
    /// to 0 to 1, and halves round to the even number: 0xFFEBC0 and 0x8CC4EE at 0.5 give 197.5,
    /// 215.5 and 215, so 0xC6D8D7.
    /// </summary>
    public static int Mix(int from, int to, float share) =>
        Enumerable
            .Range(0, 3)
            .Sum(i =>
                (int)MathF.Round(float.Lerp(from >> 8 * i & 0xFF, to >> 8 * i & 0xFF, Math.Clamp(share, 0, 1))) << 8 * i
            );
}
