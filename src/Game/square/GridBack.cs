namespace Orvane.Game;

/// <summary>
/// Background of a grid of buttons. It becomes higher when more buttons are unlocked and need another row.
/// </summary>
public sealed class GridBack : KQ_Component
{
    [Needed]
    public Grid m_vGrid = null!;

    /// <summary>Height of the free space above and below the buttons together.</summary>
    public int m_iMargin;

    /// <summary>Sets the height for the number of buttons that are visible now.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        var iButtons = 0;
        foreach (var vChild in m_vGrid.Owner.ChildSpan)
        {
            if (vChild.Active)
                iButtons++;
        }

        // Rounds up, because the last row may not be full.
        var iRows = (iButtons + m_vGrid.Columns - 1) / m_vGrid.Columns;
        Owner.Get<Widget>()!.Height = iRows * m_vGrid.Cell.Y + m_iMargin;
    }
}
