namespace Orvane.Dev;

/// <summary>The screen of the scene "dev_widgets". Fills the widgets that show nothing without code.</summary>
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
        m_vPages.Show(Enumerable.Range(0, 3).Select(CreateGradient), (Sprite vPage, Texture vPicture) =>
            vPage.Texture = vPicture
        );
        m_vChoice.SetChoices(Enumerable.Range(1, 12).Select(iNumber => $"Choice {iNumber}"), 1);
        m_vCountdown.RunFor(4000);
    }

    /// <summary>
    /// Creates a picture that gets redder to the right and greener downwards. Its blue depends on the page.
    /// </summary>
    private static Texture CreateGradient(int iPage)
    {
        const int size = 16;
        const float lastPage = 2;

        var vPixels = new Bytes4[size * size];
        for (int i = 0; i < vPixels.Length; i++)
        {
            var (iRow, iColumn) = Math.DivRem(i, size);
            float fRed = iColumn / (size - 1f);
            float fGreen = iRow / (size - 1f);
            vPixels[i] = Bytes4.FromFractions(new Vector4(fRed, fGreen, iPage / lastPage, 1));
        }

        return new Texture(size, size, vPixels);
    }
}
