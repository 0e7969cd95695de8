/*
 * Times client frames before and after 500 units are registered, then the same five update calls
 * made directly, and finally two searches. All steps share one client and one set of units, so
 * their order matters.
 */
using Orvane.Game;

namespace Orvane.Bench;

/// <summary>Updating 500 units in each frame, and searching units in a list of this length.</summary>
public sealed class UnitPasses : Topic
{
    private const int UnitCount = 500;

    /// <summary>Measures a frame with and without units, and searches among them.</summary>
    public override void Run()
    {
        using var client = new Client();
        var screen = new SceneObject("screen").Add<KQ_UIBaseEx>();
        var units = Enumerable
            .Range(0, UnitCount)
            .Select(i => new SceneObject("unit") { Position = new Vector3(i, 0, 0) }.Add<KQ_UnitBase>())
            .ToArray();
        Measure("a frame without units", () => client.Frame(Time.FixedDelta));
        // The units already exist during the first measurement, so the difference between the two
        // frames comes from registering them.
        Array.ForEach(units, unit => unit.RegUNIT(0));
        Measure($"a frame of five passes over {UnitCount} units", () => client.Frame(Time.FixedDelta));
        Measure("for comparison: the same calls in a loop", () =>
        {
            foreach (var unit in units)
            {
                unit.OnFixedUPDATE();
                unit.OnPreUPDATE();
                unit.OnUPDATE();
                unit.OnPostUPDATE();
                unit.OnLateUPDATE();
            }
        });
        // The units stand 1 m apart along x, so only the first few of the 500 are in range.
        Measure("the living units within 5 m", () =>
            screen.GetUnitList<KQ_UnitBase>(units[0], bCheckAlive: true, fDistance: 5)
        );
        // The units were registered with 0, so asking for 1 has no match to stop at.
        Measure("find out that no unit of a group is alive", () => screen.ExistsAliveUnit(1));
    }
}
