using System.Xml.Linq;
using Orvane.Art.Places;
using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

internal readonly record struct BilingualText(string English, string Korean)
{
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

/// <param name="FogEnd">Distance from the camera at which the fog hides everything, in metres.</param>
/// <param name="Weather">Name of a template in Prefabs/Weather.</param>
internal sealed record StageLook(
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
    public static StageLook Read(XElement look) =>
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

    public static int ReadColour(XElement element, string name) =>
        Convert.ToInt32(element.Attribute(name)!.Value.TrimStart('#'), fromBase: 16);
}

internal sealed class ChapterPlan(XElement element)
{
    public int Number => (int)GetAttribute("number");

    public int Seed => (int)GetAttribute("seed");

    /// <summary>
    /// Kinds of places, such as "fields": [0] is for stages 1 to 4, [1] for stages 5 to 8, and [2] for stages 9 to 12.
    /// </summary>
    public string[] Places => ReadList("places");

    public bool HasGeneratedStages => element.Attribute("cast") != null;

    /// <summary>Element of the monsters, such as "fire", or "none".</summary>
    public string Element => GetAttribute("element").Value;

    /// <summary>Null for chapter 1, because each of its stages has its own look.</summary>
    public StageLook? Look
    {
        get
        {
            var look = element.Element("look");
            return look == null ? null : StageLook.Read(look);
        }
    }

    /// <summary>Null if grass and leaves have their normal colours in this chapter.</summary>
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

    /// <summary>Null if the snowy places of this chapter have their normal look.</summary>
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
                    Paint.Glowing(StageLook.ReadColour(frost, "glow"), glow: 0.3f),
                    Plants: frost.Attribute("plants")!.Value.Split(' ')
                );
        }
    }

    /// <summary>
    /// One text for each stage, which tells players what to expect before they start it. Empty for chapters 1 and 2,
    /// because their texts are written by hand in the text tables.
    /// </summary>
    public BilingualText[] GuideTexts => [.. element.Elements("tale").Select(tale => BilingualText.Parse(tale.Value))];

    /// <summary>
    /// Warning that players read before the last boss of the campaign. Null in all chapters except the last.
    /// </summary>
    public BilingualText? Warning
    {
        get
        {
            var warning = element.Attribute("warning");
            return warning == null ? null : BilingualText.Parse(warning.Value);
        }
    }

    public IEnumerable<HandWrittenStage> HandWrittenStages =>
        element.Elements("walk").Select(walk => new HandWrittenStage(walk));

    public string[] ReadList(string name) => GetAttribute(name).Value.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    public BilingualText ReadText(string name) => BilingualText.Parse(GetAttribute(name).Value);

    private static Shades ReadShades(XElement element, string dark, string light) =>
        new(StageLook.ReadColour(element, dark), StageLook.ReadColour(element, light));

    private XAttribute GetAttribute(string name)
    {
        string? chapter = element.Attribute("number")?.Value;
        return element.Attribute(name)
            ?? throw new InvalidDataException($"{CampaignPlan.File}: chapter {chapter} lacks \"{name}\"");
    }
}

internal sealed class CampaignPlan(XElement root)
{
    public const string File = "content/campaign.xml";

    public IEnumerable<ChapterPlan> Chapters => root.Elements("chapter").Select(chapter => new ChapterPlan(chapter));

    public static CampaignPlan Read(string repository) => new(XElement.Load(Path.Combine(repository, File)));

    public BilingualText[] SiteNamesIn(string place)
    {
        var sites = root.Elements("sites").Single(element => element.Attribute("place")!.Value == place);
        return [.. sites.Value.Split(';').Select(BilingualText.Parse)];
    }
}
