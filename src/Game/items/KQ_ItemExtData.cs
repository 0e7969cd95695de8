namespace Orvane.Game;

/// <summary>One weighted entry of an item group.</summary>
[ChartRow(KQ_ChartType.ItemExt)]
public partial class KQ_ItemExtData : KQ_ChartData
{
    public int m_iGroupID;
    public int m_iItemID;
    public int m_iRate;
    public KQ_ItemData? m_vItemData;

    public int a_iGroupID => m_iGroupID;
    public int a_iItemID => m_iItemID;
    public int a_iRate => m_iRate;
    public KQ_ItemData? a_vItemData => m_vItemData;

    /// <summary>Binds the item row; false when there is none.</summary>
    public virtual bool ResetItemData()
    {
        m_vItemData = KQ_ItemData.GetItemData(m_iItemID);
        return m_vItemData != null;
    }
}
