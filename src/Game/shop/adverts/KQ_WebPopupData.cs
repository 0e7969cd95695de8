namespace Orvane.Game;

/// <summary>The set in the item book to which an advertisement leads.</summary>
public class KQ_WebPopupData
{
    public int m_iCategory;
    public int m_iGroupID;
    public int m_iSetID;
    public int m_iClassCode;

    public int a_iCategory
    {
        get => m_iCategory;
        set => m_iCategory = value;
    }
    public int a_iGroupID
    {
        get => m_iGroupID;
        set => m_iGroupID = value;
    }
    public int a_iSetID
    {
        get => m_iSetID;
        set => m_iSetID = value;
    }
    public int a_iClassCode
    {
        get => m_iClassCode;
        set => m_iClassCode = value;
    }

    /// <summary>Reads the set from the code in the advertisement's link.</summary>
    public static KQ_WebPopupData Of(int iLink)
    {
        var dicParts = KQ_UIBase.GetWebLinkData(iLink);
        return new()
        {
            m_iCategory = dicParts[KQ_WebLinkDataType.category],
            m_iGroupID = dicParts[KQ_WebLinkDataType.group],
            m_iSetID = dicParts[KQ_WebLinkDataType.set],
            m_iClassCode = dicParts[KQ_WebLinkDataType.class_code],
        };
    }
}

public partial class KQ_ItemAtlasUI
{
    /// <summary>The set that the item book shows when it opens next, or null. It is used only once.</summary>
    public static KQ_WebPopupData? a_vWebPopupData
    {
        get => Client.State<DeepLink>().Place;
        set => Client.State<DeepLink>().Place = value;
    }

    private sealed class DeepLink
    {
        public KQ_WebPopupData? Place;
    }
}
