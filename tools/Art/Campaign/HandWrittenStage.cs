using System.Xml.Linq;
using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

/// <summary>
/// A stage of chapter 1. Only its script and its scene are generated, from a "walk" element in campaign.xml.
/// </summary>
internal sealed class HandWrittenStage(XElement element) : IScriptedStage
{
    /// <summary>
    /// Directions from which the waves come, in degrees. For heroes who enter the clearing, 0 is straight ahead, and 90
    /// is to the right.
    /// </summary>
    private static readonly float[] WaveBearings = [0, 75, -75, 20];

    public string LevelName => $"stage_{GetAttribute("stage")}";

    public Route Route => Route.Get(GetAttribute("way"));

    public StageLook Look =>
        StageLook.Read(
            element.Element("look") ?? throw new InvalidDataException($"{CampaignPlan.File}: {LevelName} lacks a look")
        );

    public StageMonster? Leader
    {
        get
        {
            int? unitId = (int?)element.Attribute("leader");

            // The stats of the champion are written by hand, so "goblin" is only a placeholder.
            return unitId == null
                ? null
                : new StageMonster(MonsterKind.Get("goblin"), MonsterRank.Champion) { HandWrittenId = unitId };
        }
    }

    public WaveTiming WaveTiming => new(DeadShare: 1, DelaySeconds: 0.8f);

    public string[] PatternsIn(int clearing)
    {
        var waves = element.Elements("clearing").ElementAtOrDefault(clearing);
        return waves?.Value.Split(',') ?? [];
    }

    public List<Spawn> CreateWave(string pattern, Clearing clearing, int waveIndex)
    {
        string monsters = pattern == LevelWriter.MinionPattern ? GetAttribute("minions") : pattern;
        string[] names = monsters.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        float degreesBetween = MathF.Min(30, 160f / names.Length);
        float middleIndex = (names.Length - 1) / 2f;
        return [.. names.Select(CreateSpawn)];

        Spawn CreateSpawn(string name, int index)
        {
            var kind = MonsterKind.Get(name);
            float bearing = WaveBearings[waveIndex % WaveBearings.Length] + (index - middleIndex) * degreesBetween;
            float meleeDistance = index % 2 == 0 ? 0.55f : 0.7f;
            float distance = kind.IsRanged ? 0.8f : meleeDistance;
            return new Spawn(
                new StageMonster(kind) { HandWrittenId = kind.Number },
                WavePatterns.FindFreePosition(clearing, bearing, distance * clearing.Radius)
            );
        }
    }

    private string GetAttribute(string name) =>
        element.Attribute(name)?.Value
        ?? throw new InvalidDataException($"{CampaignPlan.File}: a walk lacks \"{name}\"");
}
