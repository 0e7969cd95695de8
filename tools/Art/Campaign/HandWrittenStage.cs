using System.Xml.Linq;
using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

/// <summary>
/// A stage of chapter 1. The stage table and the monsters' stats are written by hand. The script and the scene are
/// generated from a "walk" element in campaign.xml, which lists the monsters of each wave.
/// </summary>
internal sealed class HandWrittenStage(XElement element) : IScriptedStage
{
    /// <summary>
    /// Directions from which the waves come, in degrees. The first wave uses the first direction, and so on. 0 is
    /// straight ahead of heroes who enter the clearing, and 90 is to their right.
    /// </summary>
    private static readonly float[] WaveBearings = [0, 75, -75, 20];

    public string LevelName => $"stage_{GetAttribute("stage")}";

    public Route Route => Route.Get(GetAttribute("way"));

    public ChapterLook Look =>
        ChapterLook.Read(
            element.Element("look") ?? throw new InvalidDataException($"{CampaignPlan.File}: {LevelName} lacks a look")
        );

    /// <summary>
    /// The champion at the end of the stage, or null if the stage has none. The stats of the champion are written by
    /// hand, so "goblin" is only a placeholder.
    /// </summary>
    public StageMonster? Leader
    {
        get
        {
            int? unitId = (int?)element.Attribute("leader");
            return unitId == null
                ? null
                : new StageMonster(MonsterKind.Get("goblin"), MonsterRank.Champion) { HandWrittenId = unitId };
        }
    }

    /// <summary>
    /// The next wave appears a moment after the last monster has died, so that new players have a short pause.
    /// </summary>
    public WaveTiming WaveTiming => new(DeadShare: 1, DelaySeconds: 0.8f);

    /// <summary>
    /// Returns the waves of a clearing, or an empty array if it has none. Each wave is a list of monsters, such as
    /// "goblin archer goblin".
    /// </summary>
    public string[] PatternsIn(int clearing)
    {
        var waves = element.Elements("clearing").ElementAtOrDefault(clearing);
        return waves?.Value.Split(',') ?? [];
    }

    /// <summary>Places the monsters of a wave side by side. Ranged monsters stand behind the others.</summary>
    public List<Spawn> CreateWave(string pattern, Clearing clearing, int turn)
    {
        string monsters = pattern == LevelWriter.MinionPattern ? GetAttribute("minions") : pattern;
        string[] names = monsters.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        float degreesBetween = MathF.Min(30, 160f / names.Length);
        float middleIndex = (names.Length - 1) / 2f;
        return [.. names.Select(CreateSpawn)];

        Spawn CreateSpawn(string name, int index)
        {
            var kind = MonsterKind.Get(name);
            float bearing = WaveBearings[turn % WaveBearings.Length] + (index - middleIndex) * degreesBetween;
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
