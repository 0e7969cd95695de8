namespace Orvane.Engine.Tests;

public class FigureTests : InterfaceTest
{
    [Fact]
    public void A_displayed_figure_keeps_its_own_stage_while_other_figures_come_and_go()
    {
        Show("""<figure id="stays" size="100" />""");
        var taken = The<FigureView>("stays").Stand.Position;
        for (int visit = 0; visit < 100; visit++)
        {
            var window = Player.Make("""<ui><figure size="100" /></ui>""");
            Assert.InRange(Vector3.Distance(taken, window.Find<FigureView>()!.Stand.Position), 10, 200);
            window.Destroy();
            Player.Step(2);
        }
    }

    [Fact]
    public void A_figure_turns_one_degree_for_each_unit_of_a_sideways_drag()
    {
        Show("""<figure id="figure" size="100" />""");
        Touches.Drag(The<FigureView>("figure").Owner, new Vector2(30, 12));
        Assert.Equal(-30, The<FigureView>("figure").Turn);
    }
}
