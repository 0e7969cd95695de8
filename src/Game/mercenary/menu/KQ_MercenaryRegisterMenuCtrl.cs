namespace Orvane.Game;

/// <summary>
/// Shows a character's standing in both kinds of points, lets it choose its title, and registers it as a mercenary.
/// </summary>
public partial class KQ_MercenaryRegisterMenuCtrl : KQ_SimpleComp, ILiveView
{
    [TextKey]
    private const string m_strInfoKEY = "text_key_url_mercenary_explanation";

    [TextKey]
    private const string NoTitleKey = "text_key_none";

    private static readonly KQ_MercenaryType[] m_eScopes = [KQ_MercenaryType.All, KQ_MercenaryType.Community];

    /// <summary>The ticks of the scopes: everybody, friends and guild.</summary>
    public SceneObject?[]? m_vMercenaryTypeCheckICON;

    /// <summary>By kind.</summary>
    public Button?[]? m_vTabColliders;

    public LocalizedLabel? m_vCurrentTitle;

    /// <summary>The scopes and the register button.</summary>
    public SceneObject? m_vBottomButtonSet;

    /// <summary>By kind: what stands there instead.</summary>
    public SceneObject?[]? m_vBottomNotes;

    private readonly List<KQ_MercenaryTitleData> m_vCurrentTitleData = [];
    private KQ_MercenaryType m_eMercenaryType = KQ_MercenaryType.All;
    private KQ_MercenaryKindType m_eCurrentKindType;
    private KQ_MercenaryTitleCtrl? m_vMercenaryTitleCtrl;

    private static KQ_CharacterDB? Hero => Account.GetCharacterDB();

    /// <summary>A new week tells everybody his ranks.</summary>
    public void AddShownValues(ref StateHash hash) => hash.Add(KQ_ResMGR.a_inst.a_iRankNotices);

    public void Redraw()
    {
        InitCurrentTitle();
        Start(ResetInfo());
    }

    /// <summary>False when there is nothing to show.</summary>
    public virtual bool ResetCTRL()
    {
        if (m_vMercenaryTypeCheckICON == null)
            return false;

        if (KQ_ResMGR.a_inst.a_eMercenaryInfoType != KQ_MercenaryType.None)
            m_eMercenaryType = KQ_ResMGR.a_inst.a_eMercenaryInfoType;

        m_vMercenaryTypeCheckICON.ShowOnly(Array.IndexOf(m_eScopes, m_eMercenaryType));
        Start(ResetInfo());
        InitCurrentTitle();
        return true;
    }

    /// <summary>The tabs come back however the load ends.</summary>
    public IEnumerator ResetInfo()
    {
        foreach (var (i, vTab) in (m_vTabColliders ?? []).Index())
            vTab.OrNull()?.Chosen = i == (int)m_eCurrentKindType;
        TabCollider(false);
        ResetBottom();
        ClearColumns();
        var onLoaded = CreateEventDelegate(this, nameof(RankingLoadEnd));
        yield return Start(Account.DoAPI_LOAD_MERCENARY_INFO((byte)m_eCurrentKindType, onLoaded));
        TabCollider(true);
    }

    public void RankingLoadEnd()
    {
        TabCollider(true);
        ResetBottom();
    }

    public void TabCollider(bool bEnabled) =>
        Array.ForEach(m_vTabColliders ?? [], vTab => vTab.OrNull()?.Usable = bEnabled);

    public void DoInfoType(KQ_IndexCtrl? vCTRL)
    {
        if (vCTRL.OrNull()?.a_iIndex is not (0 or 1) || vCTRL!.a_iIndex == (int)m_eCurrentKindType)
            return;

        m_eCurrentKindType = (KQ_MercenaryKindType)vCTRL.a_iIndex;
        Start(ResetInfo());
    }

    public void SelectMercenaryType(KQ_IndexCtrl? vCTRL)
    {
        if (vCTRL.OrNull()?.a_iIndex is not { } iScope || (uint)iScope >= m_eScopes.Length)
            return;

        m_vMercenaryTypeCheckICON.ShowOnly(iScope);
        m_eMercenaryType = m_eScopes[iScope];
    }

    /// <summary>The room's answer closes the menu.</summary>
    public void OnMercenary()
    {
        if (CheckSession(GROUP_TYPE.GAME_ROOM) is { } vRoom)
            vRoom.SendCS_MERCENARY_REQ(KQ_ResMGR.a_inst.a_eMercenaryInfoType = m_eMercenaryType);
    }

    public void InitCurrentTitle()
    {
        var bChange = true;
        ResetLocalizeKEY(
            m_vCurrentTitle,
            Hero?.GetCurrentTitle(ref bChange, null) is { Length: > 0 } strKEY ? strKEY : NoTitleKey
        );
    }

    /// <summary>Offers the titles of ranks, and for a kind without a total one the grade of its points.</summary>
    public void OnTitleList(Widget vListRoot)
    {
        if (m_vMercenaryTitleCtrl.Exists() || Hero is not { } vHero)
            return;

        m_vCurrentTitleData.Clear();
        m_vCurrentTitleData.AddRange(vHero.a_vMercenaryTitleDatas);
        foreach (var eKind in (KQ_MercenaryKindType[])[KQ_MercenaryKindType.Selection, KQ_MercenaryKindType.Command])
        {
            if (
                !m_vCurrentTitleData.Exists(vTitle => !vTitle.a_bWeek && vTitle.a_eKindType == eKind)
                && KQ_MercenaryGradeData.GetMercenaryGradeData(
                    eKind,
                    vHero.a_vMercenaryData.GetPoint(eKind, bWeek: false)
                )
                    is { } vGrade
            )
            {
                m_vCurrentTitleData.Add(
                    new KQ_MercenaryTitleData { a_eKindType = eKind, a_eGradeType = vGrade.a_eGrade }
                );
            }
        }

        var strKEYs = m_vCurrentTitleData.Select(vTitle =>
            vHero.GetTitle(vTitle.a_bWeek, vTitle.a_eKindType, vTitle.a_eGradeType)
        );
        m_vMercenaryTitleCtrl = CurrentScreen?.AddPopup<KQ_MercenaryTitleCtrl>(KQ_Constant.m_strMercenaryTitleListUI);
        m_vMercenaryTitleCtrl.OrNull()?.InitCTRL([NoTitleKey, .. strKEYs], vListRoot, m_vCurrentTitle.OrNull()?.Key);
    }

    public void SetMercenaryTitle(int iindex, string strKEY)
    {
        ResetLocalizeKEY(m_vCurrentTitle, strKEY);
        CurrentScreen?.OnMercenaryTitleChange(
            iindex == 0 ? new() { a_bWeek = true } : m_vCurrentTitleData.ElementAtOrDefault(iindex - 1)
        );
        ResetMercenaryTitleCtrl();
    }

    public void ResetMercenaryTitleCtrl() => m_vMercenaryTitleCtrl = null;

    public void OnRewardList() =>
        CurrentScreen
            ?.AddPopup<KQ_MercenaryRankingRewardCtrl>(KQ_Constant.m_strMercenaryRankingRewardUI)
            .OrNull()
            ?.InitCTRL();

    public void GoRanking() =>
        CurrentScreen?.SelectOpenTotalRanking(KQ_TotalRankMainCategory.Mercenary, (int)m_eCurrentKindType);

    public void OnClick_MercenaryInfo() => CurrentScreen?.OpenURL(Localization.Get(m_strInfoKEY), null);

    public void OnButtonClose() => CurrentScreen?.OnCloseMercenaryRegisterMenu();

    private void ResetBottom()
    {
        var bOffered =
            KQ_ResMGR.a_inst.a_eMercenaryType == KQ_MercenaryType.None
            && m_eCurrentKindType == KQ_MercenaryKindType.Selection;
        m_vBottomButtonSet.OrNull()?.SetActive(bOffered);
        m_vBottomNotes.ShowOnly(bOffered ? -1 : (int)m_eCurrentKindType);
    }
}
