namespace Orvane.Game;

/// <summary>An item of an item group, with its weight in random draws.</summary>
[ChartRow(KQ_ChartType.ItemExt)]
public partial class KQ_ItemExtData : KQ_ChartData
{
    public int m_iGroupID;
    public int m_iItemID;

    /// <summary>Weight in random draws: an item with twice the weight of another is drawn twice as often.</summary>
    public int m_iRate;
    public KQ_ItemData? m_vItemData;

    public int a_iGroupID => m_iGroupID;
    public int a_iItemID => m_iItemID;
    public int a_iRate => m_iRate;
    public KQ_ItemData? a_vItemData => m_vItemData;

    /// <summary>Finds the row of the item. Returns false if the item table has none.</summary>
    public virtual bool ResetItemData()
    {
        m_vItemData = KQ_ItemData.GetItemData(m_iItemID);
        return m_vItemData != null;
    }
}
