namespace Orvane.Game;

/// <summary>
/// A short list whose rows all exist, since they differ in height or take themselves away. Its empty sentence follows
/// the rows and not the replies, many of which say nothing when there is nothing.
/// </summary>
public class GuildList : Component
{
    [Needed]
    public ScrollView m_vScroll = null!;

    [Needed]
    public ChildLayout m_vRows = null!;

    [Needed]
    public LocalizedLabel m_vEmpty = null!;

    public int Count
    {
        get
        {
            var (vChildren, iCount) = (m_vRows.Owner.Children, 0);
            for (var i = 0; i < vChildren.Count; i++)
                iCount += vChildren[i].IsPendingDestroy ? 0 : 1;
            return iCount;
        }
    }

    public IEnumerable<TRow> Rows<TRow>()
        where TRow : Component =>
        m_vRows.Owner.Children.Where(vRow => !vRow.IsPendingDestroy).Select(vRow => vRow.Get<TRow>()).OfType<TRow>();

    public void Clear()
    {
        Empty();
        m_vScroll.ResetToStart();
    }

    /// <param name="bSameList">It was shown already, and keeps its place.</param>
    public void Show<TRow, TRecord>(
        string strTemplate,
        IEnumerable<TRecord>? vRecords,
        Action<TRow, TRecord> fill,
        bool bSameList = false
    )
        where TRow : Component
    {
        Empty();
        if (!bSameList)
            m_vScroll.ResetToStart();
        foreach (var (iPlace, vRecord) in (vRecords ?? []).Index())
        {
            if (KQ_UIBase.a_vCurrentUI.OrNull()?.AddItem<TRow>(strTemplate, m_vRows.Owner) is not { } vRow)
                continue;

            vRow.Owner.Name = FieldText.Format(iPlace);
            fill(vRow, vRecord);
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        m_vEmpty.Owner.SetActive(
            Count == 0 && (m_vEmpty.Owner.Active || Account.IsSyncAPI() && !Account.HasWaitingRequests)
        );
    }

    private void Empty()
    {
        foreach (var vRow in m_vRows.Owner.Children.ToArray())
        {
            vRow.SetActive(false);
            vRow.Destroy();
        }

        m_vEmpty.Owner.SetActive(false);
    }
}
