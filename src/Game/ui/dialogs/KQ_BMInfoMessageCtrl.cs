namespace Orvane.Game;

/// <summary>Shows one of the server's announcements on menu screens, chosen at random.</summary>
public class KQ_BMInfoMessageCtrl : KQ_SimpleComp
{
    /// <summary>The parent of the announcement.</summary>
    public Grid? m_vGrid;

    public void ResetMessageBox()
    {
        DeleteGridItem();
        AddGridItem();
    }

    public void DeleteGridItem() => CurrentScreen?.DestroyGridChild(m_vGrid);

    /// <summary>Shows a random announcement, if there are any.</summary>
    public void AddGridItem()
    {
        var vNotices = KQ_ChattingMGR.a_inst.a_vBMInfoLog;
        if (vNotices.Count == 0 || !m_vGrid.Exists())
            return;

        var strNotice = vNotices[KQ_Util.Random(0, vNotices.Count)];
        var vItem = CurrentScreen?.AddItem<KQ_BMInfoMessageItemCtrl>(KQ_Constant.m_strAnnounceItem, m_vGrid.Owner);
        vItem.OrNull()?.ResetMessage(strNotice);
        m_vGrid.RepositionLater();
    }
}
