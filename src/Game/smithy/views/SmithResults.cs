namespace Orvane.Game;

/// <summary>Window with the result of the smithy's work.</summary>
public class SmithResult : KQ_SimpleComp
{
    [Needed]
    public LocalizedLabel m_vTITLE = null!;

    [Needed]
    public ItemHeading m_vHeading = null!;

    [Needed]
    public ChangeSheet m_vSheet = null!;

    /// <summary>Rays behind the item. Only shown after a success.</summary>
    [Needed]
    public SceneObject m_vGlory = null!;

    [Needed]
    public Label m_vNote = null!;

    private string m_strSound = "";

    /// <summary>Shows the item and a title. Returns the empty sheet, so that the caller can add rows.</summary>
    /// <param name="strNote">A line of text below the sheet.</param>
    public ChangeSheet Fill(string strTitleKEY, KQ_ItemBase vItem, bool bSuccess = true, string strNote = "")
    {
        ResetLocalizeKEY(m_vTITLE, strTitleKEY);
        m_vHeading.Show(vItem);
        m_vGlory.SetActive(bSuccess);
        m_vNote.Text = strNote;
        m_strSound = bSuccess ? "ui_forge_good" : "ui_forge_bad";
        return m_vSheet.Clear();
    }

    /// <summary>Opens the window with a sound. The input, which was off during the animation, is on again.</summary>
    public void Present()
    {
        Owner.SetActive(true);
        Sounds.Play(m_strSound);
        CurrentScreen?.OnEnableUICamera();
    }
}

/// <summary>
/// Result of levelling up, upgrading, transcending or reinforcing an item. It compares the item with what it was
/// before.
/// </summary>
public class KQ_ItemResultCtrl : KQ_SimpleComp
{
    [Needed]
    public SmithResult m_vView = null!;

    /// <summary>A copy of the item as it was before.</summary>
    [NotContent]
    public KQ_GearItem? a_vItem { get; set; }

    /// <summary>The item as it is now.</summary>
    [NotContent]
    public KQ_GearItem? a_vAfterItem { get; set; }

    /// <summary>
    /// Labels that show a transcendence: highest level and number of transcendences, before and after.
    /// </summary>
    public enum KQ_TransecendTextType
    {
        cur_maxlv,
        cur_transcount,
        after_maxlv,
        after_transcount,
    }

    /// <summary>
    /// Returns a label of the result of a transcendence: the item's highest level, or how often it was transcended.
    /// Returns null for other results.
    /// </summary>
    public Label? GetTransecendText(KQ_TransecendTextType eType)
    {
        if (a_vItem?.a_iTranscendence == a_vAfterItem?.a_iTranscendence)
            return null;

        // The result lists the highest level first, and the number of transcendences below it.
        var vLevelRow = m_vView.m_vSheet.Rows.ElementAtOrDefault(0);
        var vCountRow = m_vView.m_vSheet.Rows.ElementAtOrDefault(1);
        return eType switch
        {
            KQ_TransecendTextType.cur_maxlv => vLevelRow?.m_vBefore,
            KQ_TransecendTextType.after_maxlv => vLevelRow?.m_vAfter,
            KQ_TransecendTextType.cur_transcount => vCountRow?.m_vBefore,

            // The count is a text such as "1/5". A row shows new texts in m_vTexts, and new numbers in m_vAfter.
            KQ_TransecendTextType.after_transcount => vCountRow?.m_vTexts,
            _ => null,
        };
    }

    /// <summary>Fills the window.</summary>
    /// <param name="bMixCheck">True to compare the item with what it was before.</param>
    public void ResetINFO(bool bMixCheck)
    {
        if (a_vItem is not { a_vItemData: not null } vBefore || a_vAfterItem is not { a_vItemData: not null } vAfter)
            return;

        vAfter.UpdateSTATs();
        ResetItemINFO(vBefore, vAfter);
        HideMixResultInfo(bMixCheck);
    }

    /// <param name="bActive">True to compare the item with what it was before, false to hide the comparison.</param>
    public void HideMixResultInfo(bool bActive)
    {
        if (a_vItem != null && a_vAfterItem != null)
            ResetInfoValueSet(bActive ? a_vItem : a_vAfterItem, a_vAfterItem);
    }

    /// <summary>Shows the item, and the kind of work as title.</summary>
    private void ResetItemINFO(KQ_GearItem vBefore, KQ_GearItem vAfter)
    {
        var strTitleKEY = "text_key_smith_grown";
        if (vBefore.a_iTranscendence != vAfter.a_iTranscendence)
            strTitleKEY = "text_key_smith_transcended";
        else if (vBefore.a_eGrade != vAfter.a_eGrade)
            strTitleKEY = "text_key_smith_advanced";
        else if (vBefore.a_iReinforce != vAfter.a_iReinforce)
            strTitleKEY = "text_key_smith_reinforced";

        m_vView.Fill(strTitleKEY, vAfter);
    }

    /// <summary>
    /// Lists grade, level, stats and options. After a transcendence, the highest level and the number of transcendences
    /// replace the first two.
    /// </summary>
    private void ResetInfoValueSet(KQ_GearItem vBefore, KQ_GearItem vAfter)
    {
        var vSheet = m_vView.m_vSheet.Clear();
        if (vBefore.a_iTranscendence != vAfter.a_iTranscendence)
            vSheet.AddTranscendence(vBefore, vAfter);
        else
            vSheet.AddGrade(vBefore, vAfter).AddLevel(vBefore, vAfter);

        vSheet.AddStats(vBefore, vAfter).AddOptions(vBefore, vAfter);
    }
}

/// <summary>Result of combining two items: shows the new item, and announces it in the chat.</summary>
public class KQ_MixItemResultCtrl : KQ_SimpleComp
{
    [Needed]
    public SmithResult m_vView = null!;

    /// <summary>Shows the new item with its stats and options.</summary>
    /// <param name="isCombine">True if two items of the highest grade were combined.</param>
    public void ResetITEM(KQ_GearItem? vItem, bool isCombine)
    {
        if (vItem == null)
            return;

        m_vView.Fill(isCombine ? "text_key_ui_inven_combine_result" : "text_key_ui_mix_result", vItem);
        UpdateStat(vItem);
        UpdateOptionLabel(vItem);
        KQ_ChatCtrl.CheckShowoff(SHOW_TYPE.Item, SHOW_KIND.Grade, SHOW_ACTION_TYPE.Mix, (int)vItem.a_eGrade, vItem);
        m_vView.Present();
    }

    private void UpdateStat(KQ_GearItem vItem) =>
        m_vView.m_vSheet.AddGrade(vItem, vItem).AddLevel(vItem, vItem).AddStats(vItem, vItem);

    private void UpdateOptionLabel(KQ_GearItem vItem) => m_vView.m_vSheet.AddOptions(vItem, vItem);
}

/// <summary>Result of moving an option: shows all options of the item, and highlights the new one.</summary>
public class KQ_OptionChangeResultCtrl : KQ_SimpleComp
{
    [Needed]
    public SmithResult m_vView = null!;

    /// <summary>
    /// Shows whether an option, a random bonus on a stat, was moved to the item, and the stats and options that the
    /// item has now.
    /// </summary>
    /// <param name="vITEM">The item that was to get the option.</param>
    /// <param name="iResult">The result code, see <see cref="OptionTransferResult"/>.</param>
    /// <param name="iChangeIndex">Index of the option that was to be replaced.</param>
    public void Init(KQ_GearItem? vITEM, int iResult, int iChangeIndex)
    {
        if (vITEM == null)
            return;

        var isMoved = iResult != OptionTransferResult.Failed;
        var strTitleKEY = isMoved ? "text_key_ui_option_change_result1" : "text_key_ui_option_change_result0";
        var strNote = isMoved ? "" : Localization.Get("text_key_smith_option_kept");
        var vSheet = m_vView.Fill(strTitleKEY, vITEM, bSuccess: isMoved, strNote);

        // The sheet compares two items. With the same item twice, it only shows the values.
        vSheet.AddStats(vBefore: vITEM, vAfter: vITEM);
        var iFirstOption = vSheet.Rows.Count();
        vSheet.AddOptions(vBefore: vITEM, vAfter: vITEM);
        var vNewOption = vSheet.Rows.ElementAtOrDefault(iFirstOption + iChangeIndex);
        vNewOption?.m_vMark.SetActive(isMoved);
        m_vView.Present();
    }
}
