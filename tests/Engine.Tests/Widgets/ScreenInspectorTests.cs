namespace Orvane.Engine.Tests;

public class ScreenInspectorTests : InterfaceTest
{
    [Theory]
    [InlineData("""<label size="60 24" text="Far too many words" />""", "cut")]
    [InlineData("""<label text="text_key_lost" />""", "raw")]
    [InlineData("""<label at="right 30 0" text="Half outside" />""", "off screen")]
    [InlineData("""<button text="Buy" /><label at="center 90 0" text="Over the button" />""", "overlap")]
    [InlineData("""<button text="Buy" usable="false" />""", "disabled without a reason")]
    [InlineData("""<button text="Buy" /><object size="8" touch="box" />""", "no keys")]
    [InlineData("""<label text="Behind" /><veil /><button text="Fine" />""", null)]
    public void The_inspector_reports_layout_faults_on_the_topmost_popup(string layout, string? fault)
    {
        Show(layout);
        Player.Wait(0.5f);

        Assert.Equal(fault, ScreenInspector.Faults().Select(line => line.Split(':')[0]).Distinct().SingleOrDefault());
    }
}
