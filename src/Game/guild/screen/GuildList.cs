namespace Orvane.Game;

/// <summary>
/// A short list of which all rows are created at once. <see cref="ListView"/> is no help here, because these rows have
/// different heights or remove themselves. If the list has no rows, a sentence says so.
/// </summary>
public class GuildList : Component
{
    [Needed]
    public ScrollView m_vScroll = null!;

    [Needed]
    public ChildLayout m_vRows = null!;

    [Needed]
    public LocalizedLabel m_vEmpty = null!;

    /// <summary>Number of rows.</summary>
    public int Count
    {
        get
        {
            // PERF: runs every frame, so it does without LINQ. Destroyed rows remain children until the frame ends.
            var iCount = 0;
            var vChildren = m_vRows.Owner.Children;
            for (var i = 0; i < vChildren.Count; i++)
            {
                if (!vChildren[i].IsPendingDestroy)
                    iCount++;
            }

            return iCount;
        }
    }

    public IEnumerable<TRow> Rows<TRow>()
        where TRow : Component =>
        m_vRows.Owner.Children.Where(vRow => !vRow.IsPendingDestroy).Select(vRow => vRow.Get<TRow>()).OfType<TRow>();

    /// <summary>Removes all rows and scrolls to the start.</summary>
    public void Clear()
    {
        RemoveRows();
        m_vScroll.ResetToStart();
    }

    /// <summary>Replaces all rows.</summary>
    /// <param name="fill">Fills the row of a record.</param>
    /// <param name="bStaysScrolled">
    /// True if the same list is shown again with newer data, so that it stays scrolled to where it is.
    /// </param>
    public void Show<TRow, TRecord>(
        string strTemplate,
        IEnumerable<TRecord>? vRecords,
        Action<TRow, TRecord> fill,
        bool bStaysScrolled = false
    )
        where TRow : Component
    {
        RemoveRows();
        if (!bStaysScrolled)
            m_vScroll.ResetToStart();

        foreach (var (iIndex, vRecord) in (vRecords ?? []).Index())
        {
            var vRow = KQ_UIBase.a_vCurrentUI.OrNull()?.AddItem<TRow>(strTemplate, m_vRows.Owner);
            if (vRow == null)
                continue;

            vRow.Owner.Name = FieldText.Format(iIndex);
            fill(vRow, vRecord);
        }
    }

    /// <summary>
    /// Shows the sentence for an empty list while there are no rows. This does not wait for a reply, because many
    /// replies do not come if there is nothing to list. The sentence first appears when no request is running.
    /// </summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        var bIsLoading = !Account.IsSyncAPI() || Account.HasWaitingRequests;
        var bWasShown = m_vEmpty.Owner.Active;
        m_vEmpty.Owner.SetActive(Count == 0 && (bWasShown || !bIsLoading));
    }

    private void RemoveRows()
    {
        foreach (var vRow in m_vRows.Owner.Children.ToArray())
        {
            vRow.SetActive(false);
            vRow.Destroy();
        }

        m_vEmpty.Owner.SetActive(false);
    }
}
