namespace Orvane.Game;

// Turning from one chapter to another, and what the screen says about the one that it shows.
public partial class KQ_StageUI
{
    private const int MostStars = 36;

    /// <summary>Slides the map out towards the previous chapter.</summary>
    public TweenPlayer? m_vExitPrevCtrl;

    public TweenPlayer? m_vExitNextCtrl;
    public TweenPlayer? m_vEnterPrevCtrl;
    public TweenPlayer? m_vEnterNextCtrl;

    /// <summary>Covers the map, and ends in <see cref="OnFinishEXIT"/>.</summary>
    [Needed]
    public TweenPlayer m_vExitCtrl = null!;

    /// <summary>Uncovers it, and ends in <see cref="OnFinishENTER"/>.</summary>
    [Needed]
    public TweenPlayer m_vEnterCtrl = null!;

    /// <summary>Holds the chapter's stage set.</summary>
    [Needed]
    public SceneObject m_vChapterParent = null!;

    public SceneObject? m_vButtonP;
    public SceneObject? m_vButtonN;
    public LocalizedLabel? m_vTitleKEY;
    public LocalizedLabel? m_vSubTitleKEY;
    public Label? m_vChapterNumber;
    public Label? m_vStarCountLabel;
    public Label? m_vMaxDropGrade;

    /// <summary>The row along the bottom, one for each stage of a chapter.</summary>
    public StageIcon?[]? m_vStageIcons;

    private TweenPlayer? m_vENTER;
    private SceneObject? m_vSTAGEs;
    private KQ_StageBtnSetCtrl? m_vNodes;
    private int m_iShownChapter;

    /// <summary>The daily missions that ask for a kind of gear, by their ids.</summary>
    public enum KQ_PrevIconRewardType
    {
        weapon = 107,
        sub_armor = 108,
        armor = 109,
        accessory = 110,
    }

    private IEnumerable<KQ_StageCtrl> Nodes => m_vNodes.OrNull()?.Nodes ?? [];

    public virtual void OnNEXT()
    {
        if (m_vCHAR?.a_iChapterID < KQ_ChapterData.a_iChapterMAX)
            TurnTo(m_vCHAR.a_iChapterID + 1, m_vExitNextCtrl, m_vEnterNextCtrl);
    }

    public virtual void OnPREV()
    {
        if (m_vCHAR?.a_iChapterID > KQ_ChapterData.a_iChapterMIN)
            TurnTo(m_vCHAR.a_iChapterID - 1, m_vExitPrevCtrl, m_vEnterPrevCtrl);
    }

    public void SelectChapter(int iIndex) => TurnTo(iIndex, m_vExitNextCtrl, m_vEnterNextCtrl);

    public virtual void OnFinishEXIT()
    {
        ResetSTAGEs();
        foreach (var vZoom in (Tween[])[m_vSTAGERoot.Get<MoveTween>()!, m_vSTAGERoot.Get<ScaleTween>()!])
        {
            vZoom.PlayForward();
            vZoom.Finish();
        }

        m_vENTER.OrNull()?.PlayForward();
        m_vEnterCtrl.PlayForward();
    }

    public virtual void OnFinishENTER() => Start(CompleteENTER());

    public virtual void ResetSTAGEs()
    {
        DestroyUI(m_vSTAGEs);
        m_vNodes = null;
        if (m_vCHAR == null || ChapterOf(m_vCHAR.a_iChapterID) is not { } vChapter)
            return;

        m_iShownChapter = vChapter.a_iID;
        m_vButtonP.OrNull()?.SetActive(vChapter.a_iID > KQ_ChapterData.a_iChapterMIN);
        m_vButtonN.OrNull()?.SetActive(vChapter.a_iID < KQ_ChapterData.a_iChapterMAX);
        ResetLocalizeKEY(m_vTitleKEY, vChapter.a_strTitleKey);
        ResetLocalizeKEY(m_vSubTitleKEY, vChapter.a_strSubTitleKey);
        ResetFormatKEY(m_vChapterNumber, KQ_ChapterSelectButtonCtrl.NumberKey, vChapter.a_iID);
        m_vSTAGEs = AddDynamicUI(vChapter.a_strStagesetPath, m_vChapterParent);
        m_vNodes = m_vSTAGEs.OrNull()?.Find<KQ_StageBtnSetCtrl>();
        m_vNodes.OrNull()?.ResetStageBtnSet(m_vCurrentStageTween, CurrentStageID);
        CalcStarCount();
        OnStageObjectIcon();
    }

    public void CalcStarCount()
    {
        var vRecords = Nodes.Select(vNode => m_vCHAR?.GetStageDB(vNode.a_iStageID)).ToList();
        if (vRecords.Count == 0)
            return;

        ResetFormatKEY(
            m_vStarCountLabel,
            "text_key_ui_format_chapter_star_count",
            vRecords.Sum(vOne => vOne?.a_iStarCnt ?? 0),
            MostStars
        );
        if (vRecords[^1]?.a_vStageData is { } vLast)
        {
            m_vMaxDropGrade
                .OrNull()
                ?.Text =
                    $"{Localization.Get("text_key_max_drop_grade")}{GradeText(vLast.a_iDropGradeMAX)} "
                    + Localization.Get(vLast.a_strGainMaxGrade);
        }
    }

    /// <summary>Fills the row of icons, and points out the stages whose drops an open daily mission asks for.</summary>
    public void OnStageObjectIcon()
    {
        var strWanted = KQ_MissionMGR
            .a_inst.GetMissionBase(KQ_MissionType.daily)
            .Where(vMission =>
                !vMission.a_bComplete && vMission.a_vMissionData.a_btStageType == (byte)KQ_StageType.mission
            )
            .Select(vMission => (KQ_PrevIconRewardType)vMission.a_vMissionData.a_iID)
            .Where(Enum.IsDefined)
            .Select(eKind => $"achieve_{eKind}")
            .FirstOrDefault();
        var vNodes = Nodes.ToList();
        for (var i = 0; i < m_vStageIcons?.Length; i++)
            m_vStageIcons[i].OrNull()?.Show(vNodes.At(i), strWanted);
    }

    /// <summary>A chapter's picture takes several frames to paint, so the window is told which may come next.</summary>
    public static void Forecast(int iChapter) =>
        Ui.Current.Preloader.Expect([
            KQ_ResMGR.a_inst.LoadGlobalOBJ<SceneObject>(ChapterOf(iChapter)?.a_strStagesetPath),
        ]);

    /// <summary>The name of an item grade in its colour.</summary>
    public static string GradeText(int iGrade)
    {
        var eGrade = (KQ_ItemGradeType)iGrade;
        return $"[{KQ_ResMGR.GetRatingColorHex(eGrade)}]{Localization.Get(KQ_ResMGR.GetGradeName(eGrade))}[-]";
    }

    private static KQ_ChapterData? ChapterOf(int iID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_ChapterData>(KQ_ChartType.Chapter, iID);

    private static IEnumerator ForecastNeighbours(int iChapter)
    {
        // Reading a stage set is half a frame's work, so each gets a frame of its own.
        yield return null;
        Forecast(iChapter + 1);
        yield return null;
        Forecast(iChapter - 1);
    }

    private void TurnTo(int iChapter, TweenPlayer? vExit, TweenPlayer? vEnter)
    {
        if (m_vCHAR == null)
            return;

        (m_vCHAR.a_iChapterID, m_vENTER) = (iChapter, vEnter);
        EnableINPUT(false);
        Forecast(iChapter);
        Sounds.Play("ui_tab");
        vExit.OrNull()?.PlayForward();
        m_vExitCtrl.PlayForward();
    }
}
