namespace Orvane.Game;

// Chapters of the world map: turning from one to another, and what the screen shows of each.
public partial class KQ_StageUI
{
    // Number of stars in a chapter: three for each of its stages.
    private const int MaxStars = 36;

    /// <summary>
    /// Animations in which the map leaves and the next one enters, when the player turns to the previous or next
    /// chapter.
    /// </summary>
    public TweenPlayer? m_vExitPrevCtrl;

    public TweenPlayer? m_vExitNextCtrl;
    public TweenPlayer? m_vEnterPrevCtrl;
    public TweenPlayer? m_vEnterNextCtrl;

    /// <summary>Animation that covers the map. Has to call <see cref="OnFinishEXIT"/> at its end.</summary>
    [Needed]
    public TweenPlayer m_vExitCtrl = null!;

    /// <summary>Animation that uncovers the map. Has to call <see cref="OnFinishENTER"/> at its end.</summary>
    [Needed]
    public TweenPlayer m_vEnterCtrl = null!;

    /// <summary>Parent of the chapter's map.</summary>
    [Needed]
    public SceneObject m_vChapterParent = null!;

    /// <summary>Buttons that turn to the previous and the next chapter.</summary>
    public SceneObject? m_vButtonP;
    public SceneObject? m_vButtonN;
    public LocalizedLabel? m_vTitleKEY;
    public LocalizedLabel? m_vSubTitleKEY;
    public Label? m_vChapterNumber;
    public Label? m_vStarCountLabel;

    /// <summary>Best grade of the items that the last stage of the chapter drops.</summary>
    public Label? m_vMaxDropGrade;

    /// <summary>Icons at the bottom, one for each stage of the chapter.</summary>
    public StageIcon?[]? m_vStageIcons;

    // Animation in which the new chapter enters.
    private TweenPlayer? m_vENTER;

    // The map of the shown chapter.
    private SceneObject? m_vSTAGEs;
    private KQ_StageBtnSetCtrl? m_vNodes;

    /// <summary>Daily missions that ask for items of a certain kind. The numbers are the ids of the missions.</summary>
    public enum KQ_PrevIconRewardType
    {
        weapon = 107,
        sub_armor = 108,
        armor = 109,
        accessory = 110,
    }

    private IEnumerable<KQ_StageCtrl> Nodes => m_vNodes.OrNull()?.Nodes ?? [];

    /// <summary>Turns to the next chapter.</summary>
    public virtual void OnNEXT()
    {
        if (m_vCHAR?.a_iChapterID < KQ_ChapterData.a_iChapterMAX)
            TurnTo(m_vCHAR.a_iChapterID + 1, m_vExitNextCtrl, m_vEnterNextCtrl);
    }

    /// <summary>Turns to the previous chapter.</summary>
    public virtual void OnPREV()
    {
        if (m_vCHAR?.a_iChapterID > KQ_ChapterData.a_iChapterMIN)
            TurnTo(m_vCHAR.a_iChapterID - 1, m_vExitPrevCtrl, m_vEnterPrevCtrl);
    }

    /// <summary>Turns to a chapter that the player has chosen from the list.</summary>
    public void SelectChapter(int iIndex) => TurnTo(iIndex, m_vExitNextCtrl, m_vEnterNextCtrl);

    /// <summary>
    /// Called when the old map is covered: replaces it by the map of the new chapter, completely zoomed out, and
    /// uncovers it.
    /// </summary>
    public virtual void OnFinishEXIT()
    {
        ResetSTAGEs();
        ZoomOutAtOnce();

        // m_vENTER moves the new map in, and m_vEnterCtrl uncovers it.
        m_vENTER.OrNull()?.PlayForward();
        m_vEnterCtrl.PlayForward();
    }

    private void ZoomOutAtOnce()
    {
        Tween[] vZoomTweens = [m_vSTAGERoot.Get<MoveTween>()!, m_vSTAGERoot.Get<ScaleTween>()!];
        foreach (var vTween in vZoomTweens)
        {
            vTween.PlayForward();
            vTween.Finish();
        }
    }

    /// <summary>Called when the new map is uncovered.</summary>
    public virtual void OnFinishENTER() => Start(CompleteENTER());

    /// <summary>Creates the map of the hero's current chapter, and shows its name and progress.</summary>
    public virtual void ResetSTAGEs()
    {
        DestroyUI(m_vSTAGEs);
        m_vNodes = null;
        if (m_vCHAR == null || FindChapter(m_vCHAR.a_iChapterID) is not { } vChapter)
            return;

        ShowTitleAndPageButtons(vChapter);
        m_vSTAGEs = AddDynamicUI(vChapter.a_strStagesetPath, m_vChapterParent);
        m_vNodes = m_vSTAGEs.OrNull()?.Find<KQ_StageBtnSetCtrl>();
        m_vNodes.OrNull()?.ResetStageBtnSet(m_vCurrentStageTween, CurrentStageID);

        // These show the number of stars, and a row with an icon for each stage.
        CalcStarCount();
        OnStageObjectIcon();
    }

    private void ShowTitleAndPageButtons(KQ_ChapterData vChapter)
    {
        m_vButtonP.OrNull()?.SetActive(vChapter.a_iID > KQ_ChapterData.a_iChapterMIN);
        m_vButtonN.OrNull()?.SetActive(vChapter.a_iID < KQ_ChapterData.a_iChapterMAX);
        ResetLocalizeKEY(m_vTitleKEY, vChapter.a_strTitleKey);
        ResetLocalizeKEY(m_vSubTitleKEY, vChapter.a_strSubTitleKey);
        ResetFormatKEY(m_vChapterNumber, KQ_ChapterSelectButtonCtrl.NumberKey, vChapter.a_iID);
    }

    /// <summary>Shows the hero's stars in this chapter, and the best grade of the items that it drops.</summary>
    public void CalcStarCount()
    {
        var vRecords = Nodes.Select(vNode => m_vCHAR?.GetStageDB(vNode.a_iStageID)).ToList();
        if (vRecords.Count == 0)
            return;

        var iStars = vRecords.Sum(vRecord => vRecord?.a_iStarCnt ?? 0);
        ResetFormatKEY(m_vStarCountLabel, "text_key_ui_format_chapter_star_count", iStars, MaxStars);

        ShowBestDrops(vRecords[^1]?.a_vStageData);
    }

    /// <summary>
    /// Shows the best grade of the items in this chapter, and their kind. They drop in the last stage.
    /// </summary>
    private void ShowBestDrops(KQ_StageData? vLastStage)
    {
        if (vLastStage == null)
            return;

        var strTitle = Localization.Get("text_key_max_drop_grade");
        var strGrade = GradeText(vLastStage.a_iDropGradeMAX);
        var strKindOfItems = Localization.Get(vLastStage.a_strGainMaxGrade);
        m_vMaxDropGrade.OrNull()?.Text = $"{strTitle}{strGrade} {strKindOfItems}";
    }

    /// <summary>
    /// Fills the row of icons. Highlights the stages that drop the items for which an open daily mission asks.
    /// </summary>
    public void OnStageObjectIcon()
    {
        var strWantedIcon = KQ_MissionMGR
            .a_inst.GetMissionBase(KQ_MissionType.daily)
            .Where(vMission => !vMission.a_bComplete)
            .Select(vMission => IconWantedBy(vMission.a_vMissionData))
            .FirstOrDefault(strIcon => strIcon != null);
        var vNodes = Nodes.ToList();
        for (var i = 0; i < m_vStageIcons?.Length; i++)
            m_vStageIcons[i].OrNull()?.Show(vNodes.At(i), strWantedIcon);
    }

    /// <summary>
    /// Returns the icon of the stages that drop what a mission asks for, or null if it asks for no kind of items. Each
    /// kind has one daily mission, whose id is the value of the enum.
    /// </summary>
    private static string? IconWantedBy(KQ_MissionData vMission)
    {
        var eItemKind = (KQ_PrevIconRewardType)vMission.a_iID;
        var isAdventure = vMission.a_btStageType == (byte)KQ_StageType.mission;
        return isAdventure && Enum.IsDefined(eItemKind) ? $"achieve_{eItemKind}" : null;
    }

    /// <summary>
    /// Lets the engine prepare the map of a chapter that will probably be shown soon. Drawing its picture for the first
    /// time takes several frames.
    /// </summary>
    public static void PreloadMap(int iChapter) =>
        Ui.Current.Preloader.Expect([
            KQ_ResMGR.a_inst.LoadGlobalOBJ<SceneObject>(FindChapter(iChapter)?.a_strStagesetPath),
        ]);

    /// <summary>Returns the name of an item grade with the tags for its colour.</summary>
    public static string GradeText(int iGrade)
    {
        var eGrade = (KQ_ItemGradeType)iGrade;
        return $"[{KQ_ResMGR.GetRatingColorHex(eGrade)}]{Localization.Get(KQ_ResMGR.GetGradeName(eGrade))}[-]";
    }

    private static KQ_ChapterData? FindChapter(int iID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_ChapterData>(KQ_ChartType.Chapter, iID);

    /// <summary>
    /// Prepares the maps of the next and the previous chapter. PERF: Each one takes half a frame, so they are loaded in
    /// different frames.
    /// </summary>
    private static IEnumerator PreloadNeighbourMaps(int iChapter)
    {
        yield return null;
        PreloadMap(iChapter + 1);
        yield return null;
        PreloadMap(iChapter - 1);
    }

    /// <summary>Turns to another chapter. Input is off until its map is shown.</summary>
    /// <param name="vMoveOut">Animation that moves the old map out.</param>
    /// <param name="vMoveIn">Animation that moves the new map in.</param>
    private void TurnTo(int iChapter, TweenPlayer? vMoveOut, TweenPlayer? vMoveIn)
    {
        if (m_vCHAR == null)
            return;

        m_vCHAR.a_iChapterID = iChapter;

        // OnFinishEXIT plays this animation later.
        m_vENTER = vMoveIn;
        EnableINPUT(false);
        PreloadMap(iChapter);
        Sounds.Play("ui_tab");
        vMoveOut.OrNull()?.PlayForward();

        // Covers the old map while it moves out, and then calls OnFinishEXIT, which shows the new map.
        m_vExitCtrl.PlayForward();
    }
}
