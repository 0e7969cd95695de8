using System.Xml.Linq;
using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

internal readonly record struct BilingualText(string English, string Korean)
{
    public static BilingualText Parse(string text) =>
        text.Split('|', StringSplitOptions.TrimEntries) is [var english, var korean]
            ? new(english, korean)
            : throw new InvalidDataException($"{Plan.File}: \"{text}\" must be \"English | Korean\"");

    public BilingualText Format(BilingualText value) =>
        new(English.Replace("{0}", value.English), Korean.Replace("{0}", value.Korean));
}

/// <summary>A chapter's light, weather, sign and landmark. The sight is where the fog ends, in metres.</summary>
internal sealed record ChapterLook(
    int Sun,
    float Strength,
    int Fill,
    int Fog,
    int Sky,
    float Sight,
    string Weather,
    string Emblem,
    string Landmark
)
{
    public static ChapterLook Of(XElement look) =>
        new(
            Sun: Colour(look, "sun"),
            Strength: (float)look.Attribute("strength")!,
            Fill: Colour(look, "fill"),
            Fog: Colour(look, "fog"),
            Sky: Colour(look, "sky"),
            Sight: (float)look.Attribute("sight")!,
            look.Attribute("weather")!.Value,
            look.Attribute("emblem")!.Value,
            look.Attribute("landmark")!.Value
        );

    public static int Colour(XElement look, string name) => Convert.ToInt32(look.Attribute(name)!.Value[1..], 16);
}

internal sealed class ChapterPlan(XElement chapter)
{
    public int Number => (int)Needed("number");

    public int Seed => (int)Needed("seed");

    public string[] Places => List("places");

    /// <summary>A chapter without a cast is written by hand, and only its map is made.</summary>
    public bool HasStages => chapter.Attribute("cast") != null;

    public string Element => Needed("element").Value;

    /// <summary>None for a hand-written chapter.</summary>
    public ChapterLook? Look => chapter.Element("look") is { } look ? Campaign.ChapterLook.Of(look) : null;

    /// <summary>None where the fields keep their routes' own green.</summary>
    public FieldsColours? FieldsColours =>
        chapter.Element("season") is { } season
            ? new(
                new(Campaign.ChapterLook.Colour(season, "turf"), Campaign.ChapterLook.Colour(season, "grass")),
                new(Campaign.ChapterLook.Colour(season, "shade"), Campaign.ChapterLook.Colour(season, "leaves"))
            )
            : null;

    /// <summary>None where the ice keeps its routes' own blue.</summary>
    public IceStyle? IceStyle =>
        chapter.Element("frost") is { } frost
            ? new(
                new(Campaign.ChapterLook.Colour(frost, "shadow"), Campaign.ChapterLook.Colour(frost, "snow")),
                new(Campaign.ChapterLook.Colour(frost, "shade"), Campaign.ChapterLook.Colour(frost, "leaves")),
                Paint.Glowing(Campaign.ChapterLook.Colour(frost, "glow"), glow: 0.3f),
                frost.Attribute("plants")!.Value.Split(' ')
            )
            : null;

    /// <summary>What a guide says of each stage. Chapter 2 has its lines among the texts.</summary>
    public BilingualText[] GuideTexts => [.. chapter.Elements("tale").Select(tale => BilingualText.Parse(tale.Value))];

    /// <summary>What the sage says before the boss can be prepared for. Only the last chapter has it.</summary>
    public BilingualText? Warning =>
        chapter.Attribute("warning") is { } warning ? BilingualText.Parse(warning.Value) : null;

    /// <summary>The hand-written stages of which the script is made all the same.</summary>
    public IEnumerable<HandWrittenStage> HandWrittenStages =>
        chapter.Elements("walk").Select(walk => new HandWrittenStage(walk));

    public string[] List(string name) => Needed(name).Value.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    public BilingualText Text(string name) => BilingualText.Parse(Needed(name).Value);

    private XAttribute Needed(string name) =>
        chapter.Attribute(name)
        ?? throw new InvalidDataException(
            $"{Plan.File}: chapter {chapter.Attribute("number")?.Value} lacks \"{name}\""
        );
}

/// <summary>The file from which the campaign is made.</summary>
internal sealed class Plan(XElement root)
{
    public const string File = "content/campaign.xml";

    public IEnumerable<ChapterPlan> Chapters => root.Elements("chapter").Select(chapter => new ChapterPlan(chapter));

    public static Plan Read(string repository) => new(XElement.Load(Path.Combine(repository, File)));

    public BilingualText[] Sites(string place) =>
        [
            .. root.Elements("sites")
                .Single(sites => sites.Attribute("place")!.Value == place)
                .Value.Split(';')
                .Select(BilingualText.Parse),
        ];
}
