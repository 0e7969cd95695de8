namespace Orvane.Game;

/// <summary>Materials that the player has got from the bosses of a field since entering it.</summary>
public class KQ_ReinforceMaterialData
{
    private const int MaxNotableDrops = 20;

    /// <summary>Number of each material.</summary>
    public OrderedDictionary<KQ_ResourceType, int> a_DicLog { get; } = [];

    /// <summary>The latest notable drops, oldest first.</summary>
    public List<KQ_ReinforceMaterialInfo> a_vJackPotLog { get; } = [];

    /// <summary>Number of drops of the room's list that this log already contains.</summary>
    public int a_iReceiveIndex { get; set; }

    /// <summary>Adds a drop to the log. A notable drop is also announced on the screen.</summary>
    /// <param name="iTypeList">The material, as a <see cref="KQ_ResourceType"/>.</param>
    /// <param name="iCountList">Number of pieces.</param>
    /// <param name="btUIType">Kind of the announcement, or 0 for an ordinary drop.</param>
    public void ResetData(int iTypeList, int iCountList, byte btUIType)
    {
        var eType = (KQ_ResourceType)iTypeList;
        if (iTypeList == 0 || KQ_ResourceData.GetData(eType) is not { } vResource)
            return;

        var isNotable = btUIType != 0;
        AddLog(eType, iCountList, isNotable);
        if (isNotable)
            KQ_UIBase.a_vCurrentUI.OrNull()?.AddJackPotUI(vResource, iCountList, btUIType);
    }

    public void AddLog(KQ_ResourceType eType, int iCount, bool bJackPot)
    {
        a_DicLog[eType] = a_DicLog.GetValueOrDefault(eType) + iCount;
        if (bJackPot)
            a_vJackPotLog.Add(new KQ_ReinforceMaterialInfo(eType, iCount, Time.DeviceNow));

        if (a_vJackPotLog.Count > MaxNotableDrops)
            a_vJackPotLog.RemoveAt(0);
    }
}

/// <summary>A notable drop: its material, the number of pieces, and when it dropped.</summary>
public sealed record KQ_ReinforceMaterialInfo(KQ_ResourceType a_eResourceType, int a_iCount, DateTime a_vDateTime);

/// <summary>Popup that lists the notable drops of this stage.</summary>
public class KQ_ReinforceGainListCtrl : KQ_SimpleComp
{
    /// <summary>Scrolls the rows.</summary>
    public ScrollView? m_vScrollView;

    /// <summary>Parent of the rows.</summary>
    public Grid? m_vGrid;

    /// <summary>Shown if there are no notable drops.</summary>
    public SceneObject? m_vEmpty;

    /// <summary>Fills the list with the notable drops of the stage.</summary>
    public void ResetDATA()
    {
        if (KQ_UIBase.a_vCurrentUI.OrNull() is not { } vScreen)
            return;

        vScreen.DestroyGridChild(m_vGrid);
        var vDrops = (vScreen as KQ_PlayUI).OrNull()?.a_vReinforceMaterialData?.a_vJackPotLog ?? [];
        m_vEmpty.OrNull()?.SetActive(vDrops.Count == 0);
        foreach (var (eType, iCount, dtTime) in vDrops)
        {
            var vRow = vScreen.AddItem<KQ_ReinforceGainDropCtrl>(
                KQ_Constant.m_strReinforceGainItemUI,
                m_vGrid.OrNull()?.Owner
            );
            vRow.OrNull()?.ResetITEM(eType, iCount, dtTime);
        }

        m_vScrollView.OrNull()?.ResetToStart();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        ResetDATA();
    }
}

/// <summary>Row of a notable drop.</summary>
public class KQ_ReinforceGainDropCtrl : KQ_SimpleComp
{
    /// <summary>Number of pieces.</summary>
    public Label? m_vCountLabel;

    /// <summary>Time since the drop.</summary>
    public Label? m_vTimeLabel;

    /// <summary>Name of the material.</summary>
    public LocalizedLabel? m_vName;

    /// <summary>Picture of the material.</summary>
    public Sprite? m_vICon;

    /// <summary>Shows a drop and how long ago it was.</summary>
    public void ResetITEM(KQ_ResourceType eType, int iCount, DateTime vSaveTime)
    {
        var vResource = KQ_ResourceData.GetData(eType);
        m_vICon.OrNull()?.SpriteName = vResource?.a_strIconKey ?? "";
        ResetLocalizeKEY(m_vName, vResource?.a_strNameKey);
        ResetWealthXK(m_vCountLabel, iCount);
        ShowAge(Time.DeviceNow - vSaveTime);
    }

    private void ShowAge(TimeSpan vAge)
    {
        const string strOverADay = "text_key_ui_format_time1";
        const string strHours = "text_key_ui_format_time0";
        const string strMinutes = "text_key_chat_datetime";
        var vLabel = m_vTimeLabel.OrNull();
        if (vAge.Days > 0)
        {
            // This text contains no numbers.
            vLabel?.SetNumbers(strOverADay, 0, 0);
        }
        else if (vAge.Hours > 0)
        {
            vLabel?.SetNumbers(strHours, vAge.Hours, vAge.Minutes);
        }
        else
        {
            // The player may have set the clock of the device back, so the age can be negative.
            vLabel?.SetNumbers(strMinutes, Math.Max(0, vAge.Minutes), 0);
        }
    }
}
