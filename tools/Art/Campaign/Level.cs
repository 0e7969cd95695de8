/*
 * Turns a staged description into table rows for units, spawn groups, spawns, triggers and
 * actions. Write passes one trigger ID along: Fight, LeadOn and Duel each take the trigger that
 * starts their part and return the one that fires when it is over, so the parts form a chain that
 * ends at the exit. Every row goes through Add. The counters, Foes and IdleSeconds grow as rows
 * are written, so Write should run once per Level, and both results are complete only afterwards.
 */
using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

/// <summary>A stage of which the script is made.</summary>
internal interface IStaged
{
    string LevelName { get; }

    Way Way { get; }

    /// <summary>
    /// Null means no duel: the exit then hangs on the last trigger of the final clearing.
    /// </summary>
    Foe? Leader { get; }

    Rhythm Rhythm { get; }

    /// <summary>The waves that come there one after the other, each a word for <see cref="Wave"/>.</summary>
    string[] PatternsIn(int clearing);

    /// <summary>
    /// The turn keeps counting through the whole level, minions included, and doesn't restart in
    /// each clearing. Entries that share a Rush come together.
    /// </summary>
    List<Entry> Wave(string pattern, Clearing clearing, int turn);
}

/// <summary>When the next foes come.</summary>
/// <param name="Fallen">The share of those before them that lies by then.</param>
/// <param name="Notice">Seconds that pass from then on.</param>
internal readonly record struct Rhythm(float Fallen, float Notice);

/// <summary>
/// Writes the script of one stage: waves, gates and marks from clearing to clearing, and the leader at the end.
/// </summary>
internal sealed class Level(Sheets sheets, IStaged stage)
{
    /// <summary>
    /// Values of btType in the trigger table.
    /// </summary>
    private const int AtStart = 0,
        Touched = 1,
        Hurt = 6,
        Died = 8,
        Wiped = 9;
    private const int Exit = 3,
        Units = 5,
        Cutscene = 11;
    /// <summary>
    /// First value of a Units action, which decides what the values after it mean.
    /// </summary>
    private const int Spawn = 0,
        Remove = 1,
        ChangeAI = 2,
        AutoHunt = 4;

    // Spawn groups. The first three are the same in every level; the others count up from these.
    private const int Leader = 3,
        Entrance = 8,
        Victory = 9;
    /// <summary>
    /// The ranges must not run into each other. Minions have 4 to 7, because 8 is Entrance, so a
    /// leader can have five phases at most. Waves have 11 to 40, and closed gates 41 to 50, which
    /// allows ten legs.
    /// </summary>
    private const int Minions = 4,
        Waves = 11,
        ClosedGates = 41,
        OpenGates = 51,
        Marks = 61;

    private const int EntranceUnit = 98,
        ClosedGateUnit = 1001,
        OpenGateUnit = 1002,
        MarkUnit = 1003;
    private const int FirstRegistryId = 10000;

    private int triggers;
    private int actions;
    private int waves;
    /// <summary>
    /// Counts rushes, not patterns, since one wave can split into several spawn groups.
    /// </summary>
    private int groups;

    /// <summary>Every monster that it spawns.</summary>
    public List<Foe> Foes { get; } = [];

    /// <summary>
    /// Seconds that pass with waiting for waves and walking between them, however strong the hero is.
    /// </summary>
    public float IdleSeconds { get; private set; }

    public void Write()
    {
        var way = stage.Way;
        int trigger = Trigger(AtStart, 0);
        // All closed gates stand from the start; LeadOn removes them one by one.
        foreach (var (index, leg) in way.Legs.Index())
            Act(trigger, Units, Spawn, 0, Thing(ClosedGates + index, ClosedGateUnit, leg.Gate, leg.Bearing));

        foreach (var (index, clearing) in way.Clearings.Index())
        {
            // Leg 0 leads from clearing 0 to clearing 1, so the leg before a clearing has the
            // index one lower.
            if (index > 0)
                trigger = LeadOn(trigger, index - 1);
            trigger = Fight(trigger, clearing, stage.PatternsIn(index));
        }

        if (stage.Leader is { } leader)
            trigger = Duel(trigger, leader, way.Clearings[^1]);
        Act(trigger, Exit, 0, Victory);
        // Without legs, no gate or mark was placed, so their units aren't needed.
        if (way.Legs is [])
            return;
        Prop(ClosedGateUnit, $"Prefabs/Ways/gate_{way.Place}");
        Prop(OpenGateUnit, $"Prefabs/Ways/gate_{way.Place}_open");
        Prop(MarkUnit, "Prefabs/Ways/mark");
    }

    public void Add(string table, params (string, object?)[] cells) =>
        sheets.Add($"levels/{table}", [("level", stage.LevelName), .. cells]);

    /// <summary>
    /// The next come as those before them fall: so nobody stands about, however quick he is, and whoever is slow isn't
    /// overrun.
    /// </summary>
    private int Fight(int trigger, Clearing clearing, string[] patterns)
    {
        List<int> called = [];
        int before = 0;
        foreach (string pattern in patterns)
        {
            foreach (
                var rush in stage
                    .Wave(pattern, clearing, waves++)
                    .GroupBy(entry => entry.Rush, (_, foes) => foes.ToList())
            )
            {
                // With 5 foes before and a share of 0.5, 2.5 is cut to 2 deaths. A lone foe would
                // give 0, so at least 1 is required. The first rush skips this and hangs on the
                // trigger passed in.
                if (called is [.., var last])
                    trigger = Trigger(Died, [last], Math.Max((int)(before * stage.Rhythm.Fallen), 1));
                called.Add(Waves + groups++);
                Call(trigger, called[^1], clearing, rush);
                before = rush.Count;
            }
        }

        // Waits for all groups of the clearing, because a rush can start while foes of earlier
        // ones still live. Without any rush, the trigger is handed on unchanged, and the chain
        // stays whole.
        return called is [] ? trigger : Trigger(Wiped, called);
    }

    private int LeadOn(int cleared, int index)
    {
        var leg = stage.Way.Legs[index];
        int mark = Thing(Marks + index, MarkUnit, leg.At(leg.Length + 0.8f), leg.Bearing);
        Act(cleared, Units, Remove, ClosedGates + index);
        Act(cleared, Cutscene, 0, Thing(OpenGates + index, OpenGateUnit, leg.Gate, leg.Bearing));
        Act(cleared, Units, Spawn, 0, mark);
        // Points to the mark by its spawn ID as Place builds it, plus the offset: group 61 gives
        // 6101, then 16101.
        Act(cleared, Units, AutoHunt, FirstRegistryId + mark * 100 + 1, 0);
        int reached = Trigger(Touched, mark);
        Act(reached, Units, Remove, mark);
        IdleSeconds += (leg.Length + 7) / 6;
        return reached;
    }

    private int Duel(int trigger, Foe leader, Clearing clearing)
    {
        var (spot, facing) = (clearing.At(0, 2.5f), clearing.Heading + 180);
        Group(Leader, 1);
        Place(
            Leader,
            1,
            leader.Id,
            spot,
            facing,
            ("btType", 2),
            ("btRelationType", 1),
            ("iAdvRate", 100),
            ("btSquad", 1),
            ("igaugeHP", 0)
        );
        Foes.Add(leader);
        Prop(EntranceUnit, "Prefabs/Cutscene/Cutscene_boss_call");
        Act(trigger, Units, Spawn, 0, Leader);
        Act(trigger, Cutscene, 0, Thing(Entrance, EntranceUnit, spot, facing));
        for (int phase = 1; phase < leader.Phases; phase++)
        {
            // Health falls in equal steps: with 3 phases, integer division gives 67 and 34
            // percent. A leader with one phase gets no such trigger.
            int hurt = Trigger(Hurt, Leader, 0, 1, 100 - 100 * phase / leader.Phases);
            Act(hurt, Units, ChangeAI, phase, Leader);
            Call(hurt, Minions + phase - 1, clearing, stage.Wave("minions", clearing, waves++));
        }

        // Only the leader counts here, so minions still alive don't hold up the exit.
        return Trigger(Wiped, Leader);
    }

    private void Call(int trigger, int group, Clearing clearing, List<Entry> entries)
    {
        Group(group, entries.Count);
        foreach (var (index, (foe, spot, _)) in entries.Index())
        {
            // Foes face a point near the edge of the clearing behind its heading, rounded to whole
            // degrees.
            Place(
                group,
                index + 1,
                foe.Id,
                spot,
                MathF.Round(BearingOf(clearing.At(180, 3) - spot)),
                ("btType", 2),
                ("btRelationType", 1),
                ("fRadius", 0.3f),
                ("fSpawnDelay", stage.Rhythm.Notice),
                ("iAdvRate", foe.Rank == Rank.Elder ? 100 : 50)
            );
            Foes.Add(foe);
        }

        Act(trigger, Units, Spawn, 0, group);
        IdleSeconds += 2.2f;
    }

    /// <summary>
    /// Returns the group, so that a call can stand inside the Act that spawns it. The unit itself
    /// needs a row from Prop.
    /// </summary>
    private int Thing(int group, int unit, Vector2 spot, float bearing)
    {
        Group(group, 1);
        Place(group, 1, unit, spot, bearing);
        return group;
    }

    private void Prop(int id, string template, float scale = 1) =>
        Add("unit", ("iID", id), ("strModel", template), ("fScale", scale), ("btCanAttack", 0), ("iHP", 1));

    private void Group(int id, int count) =>
        Add("spawn_group", ("iID", id), ("iCountMIN", count), ("iCountMAX", count), ("iRate", 10000));

    /// <summary>
    /// IDs stay unique only up to 100 spawns in a group: number 101 of group 11 would be 1201, the
    /// first of group 12. The spot is flat, so its Y becomes fPosZ, and the height comes from the
    /// way.
    /// </summary>
    private void Place(int group, int number, int unit, Vector2 spot, float bearing, params (string, object?)[] more) =>
        Add(
            "spawn",
            [
                ("iID", group * 100 + number),
                ("iGroupID", group),
                ("iUnitID", unit),
                ("iRate", 100),
                ("fPosX", spot.X),
                ("fPosZ", spot.Y),
                ("fPosY", stage.Way.LevelAt(spot)),
                ("fRotY", bearing),
                .. more,
            ]
        );

    /// <summary>
    /// Here the numbers after the group are all parameters, while in the overload with a list the
    /// first one is the count.
    /// </summary>
    private int Trigger(int type, int group, params int[] values) => Trigger(type, [group], 1, values);

    /// <summary>
    /// A list holding only 0 stands for the whole level and gets btTrapType 0. The same count
    /// applies to each group separately.
    /// </summary>
    private int Trigger(int type, List<int> groups, int count = 1, params int[] values)
    {
        Add(
            "trigger",
            [
                ("iID", ++triggers),
                ("btType", type),
                ("btTrapType", groups is [0] ? 0 : 2),
                ("iTrapCount", groups.Count),
                .. Sheets.Numbered("iTrap", groups),
                .. Sheets.Numbered("iCount", groups.Select(_ => count)),
                ("iParamCount", values.Length),
                .. Sheets.Numbered("iParam", values),
            ]
        );
        return triggers;
    }

    private void Act(int trigger, int type, params int[] values) =>
        Add(
            "action",
            [
                ("iID", ++actions),
                ("iTriggerID", trigger),
                ("btType", type),
                ("iParamCount", values.Length),
                .. Sheets.Numbered("iParam", values),
            ]
        );
}
