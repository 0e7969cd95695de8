namespace Orvane.Game;

/// <summary>
/// A backdrop as high as the rows of the grid on it. The grid has one row more with every few buttons that open.
/// </summary>
public sealed class GridBack : KQ_Component
{
    [Needed]
    public Grid m_vGrid = null!;

    /// <summary>Above and below the rows together.</summary>
    public int m_iMargin;

    protected override void OnFrame()
    {
        base.OnFrame();
        var iShown = 0;
        foreach (var vChild in m_vGrid.Owner.ChildSpan)
            iShown += vChild.Active ? 1 : 0;

        var iRows = (iShown + m_vGrid.Columns - 1) / m_vGrid.Columns;
        Owner.Get<Widget>()!.Height = iRows * m_vGrid.Cell.Y + m_iMargin;
    }
}
