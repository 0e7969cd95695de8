namespace Orvane.Game;

/// <summary>
/// Menu in which a hero is registered as a mercenary. It shows the hero's rank and points, by tab for being hired and
/// for hiring others, and lets the player choose the hero's title.
/// </summary>
public partial class KQ_MercenaryRegisterMenuCtrl : KQ_SimpleComp, ILiveView
{
    [TextKey]
    private const string m_strInfoKEY = "text_key_url_mercenary_explanation";

    [TextKey]
    private const string NoTitleKey = "text_key_none";

    /// <summary>The groups that may hire the hero, by index of their checkbox.</summary>
    private static readonly KQ_MercenaryType[] m_eHirersOfCheckbox = [KQ_MercenaryType.All, KQ_MercenaryType.Community];

    /// <summary>Check marks: [0] everybody may hire the hero, [1] only friends and guild members.</summary>
    public SceneObject?[]? m_vMercenaryTypeCheckICON;

    /// <summary>Tabs, by <see cref="KQ_MercenaryKindType"/>.</summary>
    public Button?[]? m_vTabColliders;

    public LocalizedLabel? m_vCurrentTitle;

    /// <summary>Contains the checkboxes and the register button.</summary>
    public SceneObject? m_vBottomButtonSet;

    /// <summary>Notes that replace the register button, by <see cref="KQ_MercenaryKindType"/>.</summary>
    public SceneObject?[]? m_vBottomNotes;

    private readonly List<KQ_MercenaryTitleData> m_vCurrentTitleData = [];
    private KQ_MercenaryType m_eMercenaryType = KQ_MercenaryType.All;
    private KQ_MercenaryKindType m_eCurrentKindType;
    private KQ_MercenaryTitleCtrl? m_vMercenaryTitleCtrl;

    private static KQ_CharacterDB? Hero => Account.GetCharacterDB();

    /// <summary>The ranks change when the service sends the result of a new week.</summary>
    public void AddShownValues(ref StateHash hash) => hash.Add(KQ_ResMGR.a_inst.a_iRankNotices);

    public void Redraw()
    {
        InitCurrentTitle();
        Start(ResetInfo());
    }

    /// <summary>Shows the menu. Returns false if its layout is incomplete.</summary>
    public virtual bool ResetCTRL()
    {
        if (m_vMercenaryTypeCheckICON == null)
            return false;

        // m_eMercenaryType is who may hire the hero. Select what the player chose at the last visit.
        var eLastChoice = KQ_ResMGR.a_inst.a_eMercenaryInfoType;
        if (eLastChoice != KQ_MercenaryType.None)
            m_eMercenaryType = eLastChoice;

        m_vMercenaryTypeCheckICON.ShowOnly(Array.IndexOf(m_eHirersOfCheckbox, m_eMercenaryType));
        Start(ResetInfo());
        InitCurrentTitle();
        return true;
    }

    /// <summary>Shows the selected tab and loads its ranks. The tabs cannot be pressed while the ranks load.</summary>
    public IEnumerator ResetInfo()
    {
        foreach (var (i, vTab) in (m_vTabColliders ?? []).Index())
            vTab.OrNull()?.Chosen = i == (int)m_eCurrentKindType;
        TabCollider(bEnabled: false);
        ResetBottom();
        ClearColumns();
        var onLoaded = CreateEventDelegate(this, nameof(RankingLoadEnd));
        yield return Start(Account.DoAPI_LOAD_MERCENARY_INFO((byte)m_eCurrentKindType, onLoaded));
        TabCollider(bEnabled: true);
    }

    public void RankingLoadEnd()
    {
        TabCollider(bEnabled: true);
        ResetBottom();
    }

    public void TabCollider(bool bEnabled) =>
        Array.ForEach(m_vTabColliders ?? [], vTab => vTab.OrNull()?.Usable = bEnabled);

    /// <summary>Changes to another tab.</summary>
    public void DoInfoType(KQ_IndexCtrl? vCTRL)
    {
        int? iTab = vCTRL.OrNull()?.a_iIndex;
        bool bIsTab = iTab is (int)KQ_MercenaryKindType.Selection or (int)KQ_MercenaryKindType.Command;
        if (!bIsTab || iTab == (int)m_eCurrentKindType)
            return;

        m_eCurrentKindType = (KQ_MercenaryKindType)iTab!.Value;
        Start(ResetInfo());
    }

    /// <summary>Selects who may hire the hero.</summary>
    public void SelectMercenaryType(KQ_IndexCtrl? vCTRL)
    {
        if (!vCTRL.Exists())
            return;

        int iScope = vCTRL.a_iIndex;
        if (iScope < 0 || iScope >= m_eHirersOfCheckbox.Length)
            return;

        m_vMercenaryTypeCheckICON.ShowOnly(iScope);
        m_eMercenaryType = m_eHirersOfCheckbox[iScope];
    }

    /// <summary>Asks the room to register the hero as a mercenary. The menu closes when the room has replied.</summary>
    public void OnMercenary()
    {
        var vRoom = CheckSession(GROUP_TYPE.GAME_ROOM);
        if (vRoom == null)
            return;

        KQ_ResMGR.a_inst.a_eMercenaryInfoType = m_eMercenaryType;
        vRoom.SendCS_MERCENARY_REQ(m_eMercenaryType);
    }

    /// <summary>Shows the title that the hero has now.</summary>
    public void InitCurrentTitle()
    {
        bool bChange = true;
        string? strTitleKey = Hero?.GetCurrentTitle(ref bChange, vChosen: null);
        ResetLocalizeKEY(m_vCurrentTitle, string.IsNullOrEmpty(strTitleKey) ? NoTitleKey : strTitleKey);
    }

    /// <summary>Opens the list of titles that the hero can choose.</summary>
    public void OnTitleList(Widget vListRoot)
    {
        var vHero = Hero;
        if (vHero == null || m_vMercenaryTitleCtrl.Exists())
            return;

        m_vCurrentTitleData.Clear();
        m_vCurrentTitleData.AddRange(vHero.a_vMercenaryTitleDatas);
        AddTitleOfPoints(vHero, KQ_MercenaryKindType.Selection);
        AddTitleOfPoints(vHero, KQ_MercenaryKindType.Command);

        var strTitleKeys = m_vCurrentTitleData.Select(vTitle =>
            vHero.GetTitle(vTitle.a_bWeek, vTitle.a_eKindType, vTitle.a_eGradeType)
        );
        m_vMercenaryTitleCtrl = CurrentScreen?.AddPopup<KQ_MercenaryTitleCtrl>(KQ_Constant.m_strMercenaryTitleListUI);
        m_vMercenaryTitleCtrl
            .OrNull()
            ?.InitCTRL([NoTitleKey, .. strTitleKeys], vListRoot, m_vCurrentTitle.OrNull()?.Key);
    }

    /// <summary>
    /// Adds the title that the hero's total points bring, unless the hero's place in the overall ranking already brings
    /// one of this kind.
    /// </summary>
    private void AddTitleOfPoints(KQ_CharacterDB vHero, KQ_MercenaryKindType eKind)
    {
        bool bHasRankingTitle = m_vCurrentTitleData.Exists(vTitle => !vTitle.a_bWeek && vTitle.a_eKindType == eKind);
        if (bHasRankingTitle)
            return;

        int iPoints = vHero.a_vMercenaryData.GetPoint(eKind, bWeek: false);
        var vGrade = KQ_MercenaryGradeData.GetMercenaryGradeData(eKind, iPoints);
        if (vGrade != null)
        {
            m_vCurrentTitleData.Add(new KQ_MercenaryTitleData { a_eKindType = eKind, a_eGradeType = vGrade.a_eGrade });
        }
    }

    /// <summary>Shows the title that the player has chosen from the list. Entry 0 is "no title".</summary>
    public void SetMercenaryTitle(int iindex, string strKEY)
    {
        ResetLocalizeKEY(m_vCurrentTitle, strKEY);

        // A weekly title without a kind stands for "no title".
        var vChosen =
            iindex == 0
                ? new KQ_MercenaryTitleData { a_bWeek = true }
                : m_vCurrentTitleData.ElementAtOrDefault(iindex - 1);
        CurrentScreen?.OnMercenaryTitleChange(vChosen);
        ResetMercenaryTitleCtrl();
    }

    /// <summary>Notes that the list of titles is closed.</summary>
    public void ResetMercenaryTitleCtrl() => m_vMercenaryTitleCtrl = null;

    public void OnRewardList() =>
        CurrentScreen
            ?.AddPopup<KQ_MercenaryRankingRewardCtrl>(KQ_Constant.m_strMercenaryRankingRewardUI)
            .OrNull()
            ?.InitCTRL();

    public void GoRanking() =>
        CurrentScreen?.SelectOpenTotalRanking(KQ_TotalRankMainCategory.Mercenary, (int)m_eCurrentKindType);

    public void OnClick_MercenaryInfo() => CurrentScreen?.OpenURL(Localization.Get(m_strInfoKEY), vOnClose: null);

    public void OnButtonClose() => CurrentScreen?.OnCloseMercenaryRegisterMenu();

    /// <summary>
    /// Shows the register button, or a note in its place if the hero is already registered or the tab is about hiring
    /// others.
    /// </summary>
    private void ResetBottom()
    {
        bool bIsRegistered = KQ_ResMGR.a_inst.a_eMercenaryType != KQ_MercenaryType.None;
        bool bCanRegister = !bIsRegistered && m_eCurrentKindType == KQ_MercenaryKindType.Selection;
        m_vBottomButtonSet.OrNull()?.SetActive(bCanRegister);
        m_vBottomNotes.ShowOnly(bCanRegister ? null : (int)m_eCurrentKindType);
    }
}
