namespace Orvane.Game;

/// <summary>The list from which the player jumps to a chapter.</summary>
public class KQ_ChapterSelectCtrl : KQ_SimpleComp
{
    [Needed]
    public SceneObject m_vChapterPopup = null!;

    [Needed]
    public ListView m_vList = null!;

    public void OnclickActive()
    {
        m_vChapterPopup.SetActive(!m_vChapterPopup.Active);
        if (m_vChapterPopup.Active)
            CreateChapterButton();
    }

    public void CreateChapterButton()
    {
        var vCharts = KQ_GlobalChartMGR.a_inst;
        var vChapters = vCharts.GetRows<KQ_ChapterData>(KQ_ChartType.Chapter).OrderBy(vRow => vRow.a_iID).ToList();
        m_vList.Show(vChapters, (KQ_ChapterSelectButtonCtrl vEntry, KQ_ChapterData vRow) =>
            vEntry.UpdateChapterName(vRow.a_iID - 1, m_vChapterPopup, vRow.a_strTitleKey)
        );
        m_vList.ScrollIntoView(
            Math.Max(
                0,
                vChapters.FindIndex(vRow => vRow.a_iID == vCharts.a_vAccountCtrl.GetCharacterDB()?.a_iChapterID)
            )
        );
    }
}

/// <summary>One chapter of that list.</summary>
public class KQ_ChapterSelectButtonCtrl : KQ_SimpleComp
{
    [TextKey]
    public const string NumberKey = "text_key_ui_format_chapter";

    public Label? m_vChapterLabel;
    public Label? m_vNumber;
    public Label? m_vStars;

    /// <summary>A piece of the chapter's map.</summary>
    public Sprite? m_vPicture;

    private SceneObject? m_vChapterPopup;

    [NotContent]
    public int a_iChapterIndex { get; private set; }

    /// <param name="iIndex">The chapter's number less one.</param>
    public void UpdateChapterName(int iIndex, SceneObject? vPopup, string? strKey)
    {
        (a_iChapterIndex, m_vChapterPopup) = (iIndex + 1, vPopup);
        var vCharts = KQ_GlobalChartMGR.a_inst;
        var vHero = vCharts.a_vAccountCtrl.GetCharacterDB();
        var vStages = vCharts
            .GetRows<KQ_StageData>(KQ_ChartType.Stage)
            .Where(vStage => vStage.a_eType == KQ_StageType.mission && vStage.a_iChapter == a_iChapterIndex)
            .ToList();
        var iStars = vStages.Sum(vStage => vHero?.a_dicSTAGEs.GetValueOrDefault(vStage.a_iID)?.a_iStarCnt ?? 0);
        ResetFormatKEY(m_vChapterLabel, strKey);
        ResetFormatKEY(m_vNumber, NumberKey, a_iChapterIndex);
        ResetFormatKEY(
            m_vStars,
            "text_key_ui_format_chapter_star_count",
            iStars,
            vStages.Count * (int)KQ_StageResult.Count
        );
        m_vPicture.OrNull()?.SpriteName = $"picture_chapter_{a_iChapterIndex}";
        Owner.Get<Button>().OrNull()?.Chosen = vHero?.a_iChapterID == a_iChapterIndex;
    }

    public void OnClickChapterButton()
    {
        m_vChapterPopup.OrNull()?.SetActive(false);
        (KQ_UIBase.a_vCurrentUI as KQ_StageUI).OrNull()?.SelectChapter(a_iChapterIndex);
    }
}
