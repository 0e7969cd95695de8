using System.Xml.Linq;
using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

/// <summary>A stage whose row and monsters are written by hand, and whose waves the plan spreads over a way.</summary>
internal sealed class Walk(XElement plan) : IStaged
{
    /// <summary>Degrees from the way in at which a clearing's waves come, in turn.</summary>
    private static readonly float[] Sides = [0, 75, -75, 20];

    public string LevelName => $"stage_{Needed("stage")}";

    public Way Way => Way.Named(Needed("way"));

    public Look Look =>
        Campaign.Look.Of(
            plan.Element("look") ?? throw new InvalidDataException($"{Plan.File}: {LevelName} lacks a look")
        );

    public Foe? Leader =>
        plan.Attribute("leader") is { } leader
            ? new Foe(Kind.Named("goblin"), Rank.Champion) { Row = (int)leader }
            : null;

    /// <summary>Who is new to the game has a breath between two waves.</summary>
    public Rhythm Rhythm => new(Fallen: 1, Notice: 0.8f);

    public string[] PatternsIn(int clearing) =>
        plan.Elements("clearing").ElementAtOrDefault(clearing)?.Value.Split(',') ?? [];

    public List<Entry> Wave(string pattern, Clearing clearing, int turn)
    {
        string[] names = (pattern == "minions" ? Needed("minions") : pattern).Split(
            ' ',
            StringSplitOptions.RemoveEmptyEntries
        );
        float apart = MathF.Min(30, 160f / names.Length);
        return
        [
            .. names.Select(
                (name, index) =>
                {
                    var kind = Kind.Named(name);
                    float bearing = Sides[turn % Sides.Length] + (index - (names.Length - 1) / 2f) * apart;
                    float share =
                        kind.Shoots ? 0.8f
                        : index % 2 == 0 ? 0.55f
                        : 0.7f;
                    return new Entry(
                        new Foe(kind) { Row = kind.Number },
                        Patterns.Free(clearing, bearing, share * clearing.Radius)
                    );
                }
            ),
        ];
    }

    private string Needed(string name) =>
        plan.Attribute(name)?.Value ?? throw new InvalidDataException($"{Plan.File}: a walk lacks \"{name}\"");
}
