using Orvane.Game;

namespace Orvane.Bench;

/// <summary>What the registry costs a frame with 500 units, and a query over them.</summary>
public sealed class UnitPasses : Topic
{
    private const int Units = 500;

    public override void Run()
    {
        using var client = new Client();
        var screen = new SceneObject("screen").Add<KQ_UIBaseEx>();
        var units = Enumerable
            .Range(0, Units)
            .Select(i => new SceneObject("unit") { Position = new Vector3(i, 0, 0) }.Add<KQ_UnitBase>())
            .ToArray();
        Measure("a frame without units", () => client.Frame(Time.FixedDelta));
        Array.ForEach(units, unit => unit.RegUNIT(0));
        Measure($"a frame of five passes over {Units} units", () => client.Frame(Time.FixedDelta));
        Measure("beside it: the same calls in a bare loop", () =>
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
        Measure("the living units within 5 m", () =>
            screen.GetUnitList<KQ_UnitBase>(units[0], bCheckAlive: true, fDistance: 5)
        );
        Measure("whether a group has a living unit, when none has", () => screen.ExistsAliveUnit(1));
    }
}
