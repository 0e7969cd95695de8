namespace Orvane.Dev;

/// <summary>The developers' scene "dev_widgets": the widgets that need code to show anything.</summary>
public class WidgetShowcase : KQ_UIBase
{
    [Needed]
    public ListView m_vList = null!;

    [Needed]
    public ListView m_vPages = null!;

    [Needed]
    public DropDown m_vChoice = null!;

    [Needed]
    public CountdownLabel m_vCountdown = null!;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        m_vList.Show(1000, (Button vRow, int iIndex) => vRow.Caption.OrNull()?.Text = $"Row {iIndex + 1}");
        m_vPages.Show(Enumerable.Range(0, 3).Select(Gradient), (Sprite vPage, Texture vPicture) =>
            vPage.Texture = vPicture
        );
        m_vChoice.SetChoices(Enumerable.Range(1, 12).Select(iNumber => $"Choice {iNumber}"), 1);
        m_vCountdown.RunFor(4000);
    }

    private static Texture Gradient(int iPage) =>
        new(
            16,
            16,
            [
                .. Enumerable
                    .Range(0, 256)
                    .Select(i => Bytes4.FromFractions(new Vector4(i % 16 / 15f, i / 16 / 15f, iPage / 2f, 1))),
            ]
        );
}
