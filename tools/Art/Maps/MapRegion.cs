/*
 * Holds the palette, scenery painters and sky flags of the five kinds of place a map can show, and
 * the colour mixing used to tint them. A chapter takes one of the static regions, and MapGroup may
 * derive a tinted copy with a "with" expression. Painters receive the region as an argument and
 * read its colours, so tinting a region recolours whatever reads them. Shadow, Shore, RoadStones
 * and Roof are computed from the Extra tones, so they follow such a tint without being set.
 */
using Orvane.Art.Icons;

namespace Orvane.Art.Maps;

/// <summary>
/// Colours of a material in the light and in the shade. "Extra" is a third colour for details, such as the snow on a
/// mountain.
/// </summary>
public readonly record struct Tones(int Lit, int Shade, int Extra);

/// <summary>
/// A "with" copy is shallow: it shares the Trees and Buildings arrays with its source, so changing
/// an element in one would change the other.
/// </summary>
public sealed record MapRegion
{
    /// <summary>
    /// Two of the four tree entries are Oak, so an even pick from the list gives an oak half the
    /// time.
    /// </summary>
    public static readonly MapRegion Fields = new()
    {
        Zenith = 0x2F6FC4,
        Sky = 0x8CC4EE,
        Haze = 0xFFEBC0,
        Cloud = 0xFFFFFF,
        Light = 0xFFF2B8,
        Peaks = new(Lit: 0x9DB0D8, Shade: 0x6478B4, Extra: 0xFFF8EC),
        Ground = new(Lit: 0xB6CC5E, Shade: 0x5E9648, Extra: 0x1F4A3C),
        Rock = new(Lit: 0xD8B88C, Shade: 0x92705C, Extra: 0xC4D468),
        Water = new(Lit: 0x7AD8F0, Shade: 0x2E86CC, Extra: 0xE8DCA4),
        Road = new(Lit: 0xF8E4B0, Shade: 0xB08850, Extra: 0xD8B87C),
        Walls = new(Lit: 0xF4E8CC, Shade: 0xB8A088, Extra: 0x3468B8),
        Trees = [MapScenery.Oak, MapScenery.Oak, MapScenery.Maple, MapScenery.Spruce],
        Buildings = [MapScenery.Cottage, MapScenery.Wheat, MapScenery.Wheat, MapScenery.Boulders],
        Lair = BossLairs.Camp,
        Mote = 0xFFF4B0,
        HasSun = true,
    };

    /// <summary>
    /// The white Extra of Peaks, Rock and Water stays white on Water in every look, because only
    /// Peaks, Ground and Rock are mixed.
    /// </summary>
    public static readonly MapRegion Ice = new()
    {
        Zenith = 0x182C6C,
        Sky = 0x5C8CD4,
        Haze = 0xE0F4FF,
        Cloud = 0xE8F2FF,
        Light = 0x7CFFE8,
        Peaks = new(Lit: 0xA4C4F0, Shade: 0x5478C4, Extra: 0xFFFFFF),
        Ground = new(Lit: 0xF4FAFF, Shade: 0xA4C0EC, Extra: 0x34508C),
        Rock = new(Lit: 0x9CC8F0, Shade: 0x5480C4, Extra: 0xFFFFFF),
        Water = new(Lit: 0xA0F0F4, Shade: 0x3C98D4, Extra: 0xFFFFFF),
        Road = new(Lit: 0x98A4CC, Shade: 0x54649C, Extra: 0xD8E0F4),
        Walls = new(Lit: 0xE8F6FF, Shade: 0x8CB4E4, Extra: 0x28B4C8),
        Trees = [MapScenery.SnowFir],
        Buildings = [MapScenery.Crystals, MapScenery.Crystals, MapScenery.Boulders, MapScenery.Crag],
        Lair = BossLairs.Spires,
        Mote = 0xFFFFFF,
        HasAurora = true,
    };

    /// <summary>
    /// Water holds the colours of lava here: its Lit and Shade equal the two fixed colours in
    /// MapScenery.Vent, so change them together to keep vents and streams alike.
    /// </summary>
    public static readonly MapRegion Ember = new()
    {
        Zenith = 0x1C1034,
        Sky = 0x6C2C58,
        Haze = 0xF87840,
        Cloud = 0x5C3050,
        Light = 0xFF8C30,
        Peaks = new(Lit: 0x6C3C60, Shade: 0x381C44, Extra: 0x8C4858),
        Ground = new(Lit: 0x7C5470, Shade: 0x40305C, Extra: 0x180E28),
        Rock = new(Lit: 0x74506C, Shade: 0x342448, Extra: 0x8C6078),
        Water = new(Lit: 0xFFE070, Shade: 0xF4581C, Extra: 0x281430),
        Road = new(Lit: 0xC89C90, Shade: 0x402440, Extra: 0x98707C),
        Walls = new(Lit: 0x6C5880, Shade: 0x342850, Extra: 0xC83828),
        Trees = [MapScenery.Spike, MapScenery.Spike, MapScenery.DeadTree],
        Buildings = [MapScenery.Vent, MapScenery.Vent, MapScenery.Crag, MapScenery.Boulders],
        Lair = BossLairs.Volcano,
        Mote = 0xFFA848,
        HasLava = true,
    };

    /// <summary>
    /// Shares HasMoon with Tower, and with it the tree spacing of 18.
    /// </summary>
    public static readonly MapRegion Dungeon = new()
    {
        Zenith = 0x141A44,
        Sky = 0x4C448C,
        Haze = 0xD88898,
        Cloud = 0x74689C,
        Light = 0x5CF0D8,
        Peaks = new(Lit: 0x645C9C, Shade: 0x34306C, Extra: 0x9C84B0),
        Ground = new(Lit: 0x6C80A0, Shade: 0x3C4C7C, Extra: 0x141C3C),
        Rock = new(Lit: 0x8088B4, Shade: 0x444C7C, Extra: 0x748CA8),
        Water = new(Lit: 0x7CE8D8, Shade: 0x28809C, Extra: 0x2C3860),
        Road = new(Lit: 0xC0BCCC, Shade: 0x383C68, Extra: 0x8C8CB0),
        Walls = new(Lit: 0xA4ACD0, Shade: 0x586090, Extra: 0x583C8C),
        Trees = [MapScenery.DarkFir, MapScenery.DarkFir, MapScenery.DeadTree],
        Buildings = [MapScenery.Graves, MapScenery.Graves, MapScenery.Ruin, MapScenery.Boulders],
        Lair = BossLairs.Crypt,
        Mote = 0x8CFFE8,
        HasMoon = true,
    };

    /// <summary>
    /// Also the region that MapGroup.RegionOf returns for a place it does not list.
    /// </summary>
    public static readonly MapRegion Tower = new()
    {
        Zenith = 0x1C2060,
        Sky = 0x6858AC,
        Haze = 0xF4B8B8,
        Cloud = 0xC8B4E0,
        Light = 0xFFD766,
        Peaks = new(Lit: 0x988CCC, Shade: 0x544C98, Extra: 0xF4E0F0),
        Ground = new(Lit: 0xACA8D8, Shade: 0x6864AC, Extra: 0x242458),
        Rock = new(Lit: 0xB4ACD8, Shade: 0x645C9C, Extra: 0xC8C0EC),
        Water = new(Lit: 0xC8D8FF, Shade: 0x6480E0, Extra: 0x504C90),
        Road = new(Lit: 0xF4E4C8, Shade: 0x645890, Extra: 0xC8B4B0),
        Walls = new(Lit: 0xE4E0F8, Shade: 0x8884BC, Extra: 0x384498),
        Trees = [MapScenery.Cypress, MapScenery.Cypress, MapScenery.Blossom],
        Buildings = [MapScenery.Obelisk, MapScenery.Ruin, MapScenery.Obelisk, MapScenery.Crag],
        Lair = BossLairs.Spire,
        Mote = 0xFFE8A0,
        HasMoon = true,
    };

    /// <summary>
    /// A look pulls this towards its Sky colour, while the Sky property goes towards the look's
    /// Fog; the equal names do not pair up.
    /// </summary>
    public int Zenith { get; init; }

    /// <summary>Colour of the sky near the horizon.</summary>
    public int Sky { get; init; }

    /// <summary>
    /// Mixed towards the look's Sun by 0.7, so a look changes it strongly.
    /// </summary>
    public int Haze { get; init; }

    public int Cloud { get; init; }

    /// <summary>Colour of everything that glows, such as windows and fire.</summary>
    public int Light { get; init; }

    /// <summary>Colour of the particles that float in the air.</summary>
    public int Mote { get; init; }

    public Tones Peaks { get; init; }

    /// <summary>
    /// Extra doubles as the colour of shadows, so a change to it also shows under trees and
    /// buildings.
    /// </summary>
    public Tones Ground { get; init; }

    /// <summary>
    /// Read from Ground on each call, so it follows the tinted Ground: a look moves it by 0.14
    /// towards its Sky.
    /// </summary>
    public int Shadow => Ground.Extra;

    public Tones Rock { get; init; }

    public Tones Water { get; init; }

    public int Shore => Water.Extra;

    public Tones Road { get; init; }

    public int RoadStones => Road.Extra;

    public Tones Walls { get; init; }

    /// <summary>
    /// Walls are not tinted by a look, so roofs keep the region's own colour in every chapter.
    /// </summary>
    public int Roof => Walls.Extra;

    /// <summary>A tree that is listed twice appears more often.</summary>
    public Action<Pen, MapRegion>[] Trees { get; init; } = [];

    /// <summary>
    /// Works like Trees: a painter may be listed twice. The empty default means a region without
    /// buildings has nothing to index, so check the length before picking.
    /// </summary>
    public Action<Pen, MapRegion>[] Buildings { get; init; } = [];

    /// <summary>
    /// The default applies only to a region that sets no lair; the five above each set their own.
    /// </summary>
    public Action<Pen, MapRegion> Lair { get; init; } = BossLairs.Castle;

    /// <summary>
    /// The flags default to false, and each of the five regions sets exactly one.
    /// </summary>
    public bool HasSun { get; init; }

    public bool HasMoon { get; init; }
    public bool HasAurora { get; init; }

    public bool HasLava { get; init; }

    /// <summary>
    /// Lava is tested first, so it wins if a region ever has a moon as well. Ember gets 34, Dungeon
    /// and Tower 18, Fields and Ice 14.
    /// </summary>
    public float TreeSpacing
    {
        get
        {
            if (HasLava)
                return 34;
            return HasMoon ? 18 : 14;
        }
    }

    /// <summary>
    /// Blends two 0xRRGGBB colours channel by channel: share 0 gives "from" and 1 gives "to".
    /// Mixing black and white by 0.5 gives 127.5 per channel, which rounds to 128, so the result is
    /// 0x808080.
    /// </summary>
    public static int Mix(int from, int to, float share)
    {
        // Without the clamp, a share outside 0 to 1 could push a channel past 255 or below 0 and
        // spill into its neighbours when the channels are joined.
        float clampedShare = Math.Clamp(share, 0, 1);
        return MixChannel(shift: 16) | MixChannel(shift: 8) | MixChannel(shift: 0);

        int MixChannel(int shift)
        {
            // The shift binds tighter than the mask, so this moves the channel down first and then
            // cuts it out.
            int fromValue = from >> shift & 0xFF;
            int toValue = to >> shift & 0xFF;
            return (int)MathF.Round(float.Lerp(fromValue, toValue, clampedShare)) << shift;
        }
    }
}
