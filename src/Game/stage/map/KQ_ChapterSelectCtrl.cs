namespace Orvane.Game;

/// <summary>List of the chapters on the world map, from which the player chooses one.</summary>
public class KQ_ChapterSelectCtrl : KQ_SimpleComp
{
    /// <summary>Popup that contains the list.</summary>
    [Needed]
    public SceneObject m_vChapterPopup = null!;

    [Needed]
    public ListView m_vList = null!;

    /// <summary>Opens or closes the list.</summary>
    public void OnclickActive()
    {
        m_vChapterPopup.SetActive(!m_vChapterPopup.Active);
        if (m_vChapterPopup.Active)
            CreateChapterButton();
    }

    /// <summary>Fills the list, and scrolls it to the current chapter.</summary>
    public void CreateChapterButton()
    {
        var vChapters = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_ChapterData>(KQ_ChartType.Chapter)
            .OrderBy(vRow => vRow.a_iID)
            .ToList();
        m_vList.Show(vChapters, (KQ_ChapterSelectButtonCtrl vEntry, KQ_ChapterData vRow) =>
            vEntry.UpdateChapterName(iIndex: vRow.a_iID - 1, m_vChapterPopup, vRow.a_strTitleKey)
        );

        var iCurrentChapter = Account.GetCharacterDB()?.a_iChapterID;
        var iIndex = vChapters.FindIndex(vRow => vRow.a_iID == iCurrentChapter);
        m_vList.ScrollIntoView(Math.Max(0, iIndex));
    }
}

/// <summary>Entry of a chapter in the list.</summary>
public class KQ_ChapterSelectButtonCtrl : KQ_SimpleComp
{
    [TextKey]
    public const string NumberKey = "text_key_ui_format_chapter";

    public Label? m_vChapterLabel;
    public Label? m_vNumber;
    public Label? m_vStars;

    /// <summary>Part of the chapter's map.</summary>
    public Sprite? m_vPicture;

    private SceneObject? m_vChapterPopup;

    /// <summary>Number of the chapter, from 1.</summary>
    [NotContent]
    public int a_iChapterIndex { get; private set; }

    /// <summary>Shows the name, the picture and the stars of a chapter.</summary>
    /// <param name="iIndex">Index of the chapter, from 0. The number that the player sees is one higher.</param>
    /// <param name="vPopup">Popup that contains the list.</param>
    /// <param name="strKey">Text key of the name.</param>
    public void UpdateChapterName(int iIndex, SceneObject? vPopup, string? strKey)
    {
        a_iChapterIndex = iIndex + 1;
        m_vChapterPopup = vPopup;
        ResetFormatKEY(m_vChapterLabel, strKey);
        ResetFormatKEY(m_vNumber, NumberKey, a_iChapterIndex);
        m_vPicture.OrNull()?.SpriteName = $"picture_chapter_{a_iChapterIndex}";
        Owner.Get<Button>().OrNull()?.Chosen = Account.GetCharacterDB()?.a_iChapterID == a_iChapterIndex;
        ShowStars();
    }

    /// <summary>Shows how many stars the hero has in this chapter, and how many there are.</summary>
    private void ShowStars()
    {
        // Chapters are numbered from 1, also in a_iChapterIndex.
        var vHero = Account.GetCharacterDB();
        var vStages = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage)
            .Where(vStage => vStage.a_eType == KQ_StageType.mission && vStage.a_iChapter == a_iChapterIndex)
            .ToList();
        var iStars = vStages.Sum(vStage => vHero?.a_dicSTAGEs.GetValueOrDefault(vStage.a_iID)?.a_iStarCnt ?? 0);

        // A stage gives up to one star for each grade.
        var iMaxStars = vStages.Count * (int)KQ_StageResult.Count;
        ResetFormatKEY(m_vStars, "text_key_ui_format_chapter_star_count", iStars, iMaxStars);
    }

    /// <summary>Closes the list and opens this chapter.</summary>
    public void OnClickChapterButton()
    {
        m_vChapterPopup.OrNull()?.SetActive(false);
        (KQ_UIBase.a_vCurrentUI as KQ_StageUI).OrNull()?.SelectChapter(a_iChapterIndex);
    }
}
