namespace Orvane.Engine.Tests;

/// <summary>Tests 3D figures that are shown in the interface.</summary>
public class FigureTests : InterfaceTest
{
    /// <summary>Each figure is on its own stand in the 3D world, where a camera draws it.</summary>
    [Fact]
    public void Two_figures_are_never_at_the_same_place_however_many_windows_open_and_close()
    {
        Show("""<figure id="hero" size="100" />""");
        var placeOfHero = Get<FigureView>("hero").Stand.Position;

        for (int visit = 0; visit < 100; visit++)
        {
            var window = Player.CreateFromLayout("""<ui><figure size="100" /></ui>""");
            var placeInWindow = window.Find<FigureView>()!.Stand.Position;
            window.Destroy();
            Player.Step(2);

            // A nearer figure would be visible beside the hero. Far away, positions would be inexact.
            Assert.InRange(Vector3.Distance(placeOfHero, placeInWindow), 10, 200);
        }
    }

    [Fact]
    public void A_figure_turns_one_degree_for_each_unit_of_a_sideways_drag()
    {
        Show("""<figure id="hero" size="100" />""");

        // The finger also moves up by 12 units, which has no effect.
        Touches.Drag(Get<FigureView>("hero").Owner, new Vector2(30, 12));

        // The figure now looks to the right, where the finger is. That is a negative angle.
        Assert.Equal(-30, Get<FigureView>("hero").Turn);
    }
}
