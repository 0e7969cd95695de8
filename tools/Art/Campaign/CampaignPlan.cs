using System.Xml.Linq;
using Orvane.Art.Places;
using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

/// <summary>A text that players read, in both languages. It can contain "{0}" as a placeholder.</summary>
internal readonly record struct BilingualText(string English, string Korean)
{
    /// <summary>Reads a text of campaign.xml, such as "Wolf | 늑대".</summary>
    public static BilingualText Parse(string text)
    {
        string[] parts = text.Split('|', StringSplitOptions.TrimEntries);
        return parts.Length == 2
            ? new(parts[0], parts[1])
            : throw new InvalidDataException($"{CampaignPlan.File}: \"{text}\" must be \"English | Korean\"");
    }

    public BilingualText Format(BilingualText value) =>
        new(English.Replace("{0}", value.English), Korean.Replace("{0}", value.Korean));
}

/// <summary>Light, weather, emblem and landmark of a chapter. Colours are 0xRRGGBB.</summary>
/// <param name="SkyLight">Colour of the ambient light from above.</param>
/// <param name="FogEnd">Distance in metres at which the fog hides everything.</param>
/// <param name="Weather">Name of a template in Prefabs/Weather.</param>
/// <param name="Emblem">Name of the emblem in the centre of each clearing.</param>
/// <param name="Landmark">Name of the landmark beside the first and the last clearing.</param>
internal sealed record ChapterLook(
    int Sun,
    float SunStrength,
    int SkyLight,
    int Fog,
    int Sky,
    float FogEnd,
    string Weather,
    string Emblem,
    string Landmark
)
{
    public static ChapterLook Read(XElement look) =>
        new(
            Sun: ReadColour(look, "sun"),
            SunStrength: (float)look.Attribute("strength")!,
            SkyLight: ReadColour(look, "fill"),
            Fog: ReadColour(look, "fog"),
            Sky: ReadColour(look, "sky"),
            FogEnd: (float)look.Attribute("sight")!,
            Weather: look.Attribute("weather")!.Value,
            Emblem: look.Attribute("emblem")!.Value,
            Landmark: look.Attribute("landmark")!.Value
        );

    /// <summary>Reads an attribute such as sun="#FFE8C0".</summary>
    public static int ReadColour(XElement element, string name) =>
        Convert.ToInt32(element.Attribute(name)!.Value.TrimStart('#'), fromBase: 16);
}

/// <summary>A chapter as it is described in campaign.xml.</summary>
internal sealed class ChapterPlan(XElement element)
{
    public int Number => (int)GetAttribute("number");

    /// <summary>Random seed for the layout of the chapter's map.</summary>
    public int Seed => (int)GetAttribute("seed");

    /// <summary>Kinds of places, such as "fields": [0] for stages 1 to 4, [1] for 5 to 8, [2] for 9 to 12.</summary>
    public string[] Places => ReadList("places");

    /// <summary>True if the stages are generated. False for chapter 1, whose stages are written by hand.</summary>
    public bool HasStages => element.Attribute("cast") != null;

    /// <summary>Element of the monsters, such as "fire". It is "none" if they have no element.</summary>
    public string Element => GetAttribute("element").Value;

    /// <summary>
    /// Light, weather and decoration of all stages in the chapter. Null for chapter 1, where each stage has its own
    /// look.
    /// </summary>
    public ChapterLook? Look
    {
        get
        {
            var look = element.Element("look");
            return look == null ? null : ChapterLook.Read(look);
        }
    }

    /// <summary>
    /// Colours of grass and leaves in this chapter's fields. Null if the fields have their normal colours.
    /// </summary>
    public FieldsColours? FieldsColours
    {
        get
        {
            var season = element.Element("season");
            return season == null
                ? null
                : new FieldsColours(
                    Turf: ReadShades(season, dark: "turf", light: "grass"),
                    Leaves: ReadShades(season, dark: "shade", light: "leaves")
                );
        }
    }

    /// <summary>
    /// Colours and plants of the snowy places in this chapter. Null if these places have their normal look.
    /// </summary>
    public IceStyle? IceStyle
    {
        get
        {
            var frost = element.Element("frost");
            return frost == null
                ? null
                : new IceStyle(
                    Snow: ReadShades(frost, dark: "shadow", light: "snow"),
                    Leaves: ReadShades(frost, dark: "shade", light: "leaves"),
                    Paint.Glowing(ChapterLook.ReadColour(frost, "glow"), glow: 0.3f),
                    Plants: frost.Attribute("plants")!.Value.Split(' ')
                );
        }
    }

    /// <summary>
    /// What a character says about each stage before players start it. Empty for chapters 1 and 2, because their texts
    /// are written by hand in the text tables.
    /// </summary>
    public BilingualText[] GuideTexts => [.. element.Elements("tale").Select(tale => BilingualText.Parse(tale.Value))];

    /// <summary>
    /// Warning that players read before the last boss of the campaign. Null in all chapters but the last.
    /// </summary>
    public BilingualText? Warning
    {
        get
        {
            var warning = element.Attribute("warning");
            return warning == null ? null : BilingualText.Parse(warning.Value);
        }
    }

    /// <summary>
    /// Stages of chapter 1. Only their scripts and scenes are generated. Empty in all other chapters.
    /// </summary>
    public IEnumerable<HandWrittenStage> HandWrittenStages =>
        element.Elements("walk").Select(walk => new HandWrittenStage(walk));

    /// <summary>Reads an attribute that lists names, separated by spaces.</summary>
    public string[] ReadList(string name) => GetAttribute(name).Value.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    public BilingualText ReadText(string name) => BilingualText.Parse(GetAttribute(name).Value);

    private static Shades ReadShades(XElement element, string dark, string light) =>
        new(ChapterLook.ReadColour(element, dark), ChapterLook.ReadColour(element, light));

    private XAttribute GetAttribute(string name)
    {
        string? chapter = element.Attribute("number")?.Value;
        return element.Attribute(name)
            ?? throw new InvalidDataException($"{CampaignPlan.File}: chapter {chapter} lacks \"{name}\"");
    }
}

/// <summary>The content of campaign.xml, from which the campaign is generated.</summary>
internal sealed class CampaignPlan(XElement root)
{
    public const string File = "content/campaign.xml";

    public IEnumerable<ChapterPlan> Chapters => root.Elements("chapter").Select(chapter => new ChapterPlan(chapter));

    public static CampaignPlan Read(string repository) => new(XElement.Load(Path.Combine(repository, File)));

    /// <summary>
    /// Returns the last words of the twelve stage names in a chapter, such as "Ford" in "Mirewood Ford". Each kind of
    /// place has its own list.
    /// </summary>
    public BilingualText[] StageNamesIn(string place)
    {
        var sites = root.Elements("sites").Single(element => element.Attribute("place")!.Value == place);
        return [.. sites.Value.Split(';').Select(BilingualText.Parse)];
    }
}
