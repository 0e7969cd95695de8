namespace Orvane.Engine.Tests;

/// <summary>Tests the inspector that looks for faults in every picture that the tests take of a screen.</summary>
public class ScreenInspectorTests : InterfaceTest
{
    [Theory]
    // The label is too small for its text.
    [InlineData("""<label size="60 24" text="Far too many words" />""", "cut")]
    // This key has no text, so players would see the key itself.
    [InlineData("""<label text="text_key_lost" />""", "raw")]
    [InlineData("""<label at="right 30 0" text="Half outside" />""", "off screen")]
    [InlineData("""<button text="Buy" /><label at="center 90 0" text="Over the button" />""", "overlap")]
    [InlineData("""<button text="Buy" usable="false" />""", "disabled without a reason")]
    // The small object can be clicked, but no key reaches it.
    [InlineData("""<button text="Buy" /><object size="8" touch="box" />""", "no keys")]
    public void The_inspector_finds_faults_of_a_screen(string layout, string expectedFault)
    {
        Show(layout);
        Player.Wait(0.5f);

        Assert.Equal([expectedFault], FindFaults());
    }

    [Fact]
    public void The_inspector_ignores_what_is_behind_a_popup()
    {
        // Without the veil, the button would overlap the label.
        Show("""<label text="Behind" /><veil /><button text="Fine" />""");
        Player.Wait(0.5f);

        Assert.Empty(FindFaults());
    }

    /// <summary>Returns the kinds of the faults. After the colon, the inspector says where each fault is.</summary>
    private static IEnumerable<string> FindFaults() =>
        ScreenInspector.Faults().Select(line => line.Split(':')[0]).Distinct();
}
