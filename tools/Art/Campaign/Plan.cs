using System.Xml.Linq;
using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

internal readonly record struct Words(string English, string Korean)
{
    public static Words Parse(string text) =>
        text.Split('|', StringSplitOptions.TrimEntries) is [var english, var korean]
            ? new(english, korean)
            : throw new InvalidDataException($"{Plan.File}: \"{text}\" must be \"English | Korean\"");

    public Words With(Words value) => new(English.Replace("{0}", value.English), Korean.Replace("{0}", value.Korean));
}

/// <summary>A chapter's light, weather, sign and landmark. The sight is where the fog ends, in metres.</summary>
internal sealed record Look(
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
    public static Look Of(XElement look) =>
        new(
            Colour(look, "sun"),
            (float)look.Attribute("strength")!,
            Colour(look, "fill"),
            Colour(look, "fog"),
            Colour(look, "sky"),
            (float)look.Attribute("sight")!,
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
    public Look? Look => chapter.Element("look") is { } look ? Campaign.Look.Of(look) : null;

    /// <summary>None where the fields keep their routes' own green.</summary>
    public Season? Season =>
        chapter.Element("season") is { } season
            ? new(
                new(Campaign.Look.Colour(season, "turf"), Campaign.Look.Colour(season, "grass")),
                new(Campaign.Look.Colour(season, "shade"), Campaign.Look.Colour(season, "leaves"))
            )
            : null;

    /// <summary>None where the ice keeps its routes' own blue.</summary>
    public Frost? Frost =>
        chapter.Element("frost") is { } frost
            ? new(
                new(Campaign.Look.Colour(frost, "shadow"), Campaign.Look.Colour(frost, "snow")),
                new(Campaign.Look.Colour(frost, "shade"), Campaign.Look.Colour(frost, "leaves")),
                Paint.Glowing(Campaign.Look.Colour(frost, "glow"), 0.3f),
                frost.Attribute("plants")!.Value.Split(' ')
            )
            : null;

    /// <summary>What a guide says of each stage. Chapter 2 has its lines among the texts.</summary>
    public Words[] Tales => [.. chapter.Elements("tale").Select(tale => Words.Parse(tale.Value))];

    /// <summary>What the sage says before the boss can be prepared for. Only the last chapter has it.</summary>
    public Words? Warning => chapter.Attribute("warning") is { } warning ? Words.Parse(warning.Value) : null;

    /// <summary>The hand-written stages of which the script is made all the same.</summary>
    public IEnumerable<Walk> Walks => chapter.Elements("walk").Select(walk => new Walk(walk));

    public string[] List(string name) => Needed(name).Value.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    public Words Text(string name) => Words.Parse(Needed(name).Value);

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

    public Words[] Sites(string place) =>
        [
            .. root.Elements("sites")
                .Single(sites => sites.Attribute("place")!.Value == place)
                .Value.Split(';')
                .Select(Words.Parse),
        ];
}
