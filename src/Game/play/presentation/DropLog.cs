namespace Orvane.Game;

/// <summary>The materials that the bosses of a field have dropped for the player in this stage.</summary>
public class KQ_ReinforceMaterialData
{
    private const int MostJackPots = 20;

    /// <summary>The total of each kind.</summary>
    public OrderedDictionary<KQ_ResourceType, int> a_DicLog { get; } = [];

    /// <summary>The notable drops, oldest first.</summary>
    public List<KQ_ReinforceMaterialInfo> a_vJackPotLog { get; } = [];

    /// <summary>How many entries of the room's list have been applied.</summary>
    public int a_iReceiveIndex { get; set; }

    public void ResetData(int iTypeList, int iCountList, byte btUIType)
    {
        var eType = (KQ_ResourceType)iTypeList;
        if (iTypeList == 0 || KQ_ResourceData.GetData(eType) is not { } vResource)
            return;

        AddLog(eType, iCountList, btUIType != 0);
        if (btUIType != 0)
            KQ_UIBase.a_vCurrentUI.OrNull()?.AddJackPotUI(vResource, iCountList, btUIType);
    }

    public void AddLog(KQ_ResourceType eType, int iCount, bool bJackPot)
    {
        a_DicLog[eType] = a_DicLog.GetValueOrDefault(eType) + iCount;
        if (bJackPot)
            a_vJackPotLog.Add(new KQ_ReinforceMaterialInfo(eType, iCount, Time.DeviceNow));

        if (a_vJackPotLog.Count > MostJackPots)
            a_vJackPotLog.RemoveAt(0);
    }
}

public sealed record KQ_ReinforceMaterialInfo(KQ_ResourceType a_eResourceType, int a_iCount, DateTime a_vDateTime);

/// <summary>What the panel's chest holds: the notable drops of this stage.</summary>
public class KQ_ReinforceGainListCtrl : KQ_SimpleComp
{
    /// <summary>Holds the rows.</summary>
    public ScrollView? m_vScrollView;

    /// <summary>The parent of the rows.</summary>
    public Grid? m_vGrid;

    /// <summary>Shown while there are no rows.</summary>
    public SceneObject? m_vEmpty;

    public void ResetDATA()
    {
        if (KQ_UIBase.a_vCurrentUI.OrNull() is not { } vScreen)
            return;

        vScreen.DestroyGridChild(m_vGrid);
        var vDrops = (vScreen as KQ_PlayUI).OrNull()?.a_vReinforceMaterialData?.a_vJackPotLog ?? [];
        m_vEmpty.OrNull()?.SetActive(vDrops.Count == 0);
        foreach (var (eType, iCount, dtTime) in vDrops)
        {
            vScreen
                .AddItem<KQ_ReinforceGainDropCtrl>(KQ_Constant.m_strReinforceGainItemUI, m_vGrid.OrNull()?.Owner)
                .OrNull()
                ?.ResetITEM(eType, iCount, dtTime);
        }

        m_vScrollView.OrNull()?.ResetToStart();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        ResetDATA();
    }
}

/// <summary>One notable drop, and how long ago it fell.</summary>
public class KQ_ReinforceGainDropCtrl : KQ_SimpleComp
{
    /// <summary>How many fell.</summary>
    public Label? m_vCountLabel;

    /// <summary>How long ago.</summary>
    public Label? m_vTimeLabel;

    /// <summary>The resource's name.</summary>
    public LocalizedLabel? m_vName;

    /// <summary>The resource's picture.</summary>
    public Sprite? m_vICon;

    public void ResetITEM(KQ_ResourceType eType, int iCount, DateTime vSaveTime)
    {
        var vResource = KQ_ResourceData.GetData(eType);
        m_vICon.OrNull()?.SpriteName = vResource?.a_strIconKey ?? "";
        ResetLocalizeKEY(m_vName, vResource?.a_strNameKey);
        ResetWealthXK(m_vCountLabel, iCount);
        var (strKEY, iFirst, iSecond) = (Time.DeviceNow - vSaveTime) switch
        {
            { Days: > 0 } => ("text_key_ui_format_time1", 0, 0),
            { Hours: > 0 } vAge => ("text_key_ui_format_time0", vAge.Hours, vAge.Minutes),
            // The player may have set the clock back, so the age can be negative.
            var vAge => ("text_key_chat_datetime", Math.Max(0, vAge.Minutes), 0),
        };
        m_vTimeLabel.OrNull()?.SetNumbers(strKEY, iFirst, iSecond);
    }
}
