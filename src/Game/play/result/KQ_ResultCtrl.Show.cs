using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

// Presentation of a victory: gold and experience count up, and the items flash one by one, until the player clicks the
// window to see everything at once.
public partial class KQ_ResultCtrl
{
    /// <summary>Colour of gold and experience after they have counted up.</summary>
    public Colour m_vGoldExpLabelFinishColor = Colour.White;

    /// <summary>
    /// Name of the hero, whom the camera shows beside the window after a victory. Its parent is the background.
    /// </summary>
    public Label? m_vHeroName;

    // Seconds after which the next item flashes.
    private const float m_fDelayBetweenFlashes = 0.2f;

    [TextKey]
    internal static readonly IReadOnlyList<string> m_strGradeKEYs =
    [
        "text_key_ui_result_perfect",
        "text_key_ui_result_good",
        "text_key_ui_result_cleared",
    ];

    // How far gold and experience have counted up, from 0 to 1.
    private float m_fCounted = 1;

    // True if the player has skipped the presentation.
    private bool m_bSkipped;

    /// <summary>Ends the presentation, and shows everything at once.</summary>
    public void FinishShow()
    {
        m_bSkipped = true;
        foreach (var vTween in Owner.FindAll<Tween>())
            vTween.Finish();
    }

    /// <summary>Plays a sound of the presentation, unless the player has skipped it.</summary>
    public void PlayShowSound(string strName)
    {
        if (!m_bSkipped)
            Sounds.Play(strName);
    }

    /// <summary>Plays the effect of a new level on the hero beside the window, if the reward has brought one.</summary>
    public void CelebrateLevel()
    {
        if (m_vNewLevel.OrNull() is { Active: true } && m_vMainChar.OrNull() is { } vHero)
            vHero.InvokeFX(vHero.m_vLevelUpFX);
    }

    public void UpdateExpGoldLabelColor(eLabelGroups eLabel) =>
        GetLabels(eLabel).OrNull()?.Colour = m_vGoldExpLabelFinishColor;

    /// <summary>Lets gold and experience count up from 0.</summary>
    internal void CountUp() => m_fCounted = 0;

    /// <summary>Shows the name and level of the hero after a victory.</summary>
    private void ShowHeroName()
    {
        var iLevel = Account.GetCharacterDB()?.a_iLevel ?? 1;
        SetPartsActive(IsGraded, m_vHeroName.OrNull()?.Owner.Parent);
        ResetFormatKEY(m_vHeroName, "text_key_ui_result_hero", Account.a_strNickName, iLevel);
    }

    /// <summary>Lets gold and experience count up in every frame.</summary>
    private void UpdateCounting()
    {
        if (m_fCounted >= 1)
            return;

        var fStep = Time.UnscaledDelta / Theme.Motions["count"].Seconds;
        m_fCounted = m_bSkipped ? 1 : Math.Min(1, m_fCounted + fStep);
        ShowGain(Line.exp, m_vExp);
        ShowGain(Line.gold, m_vGold);
        if (m_fCounted >= 1)
        {
            // The final amounts have a colour of their own.
            UpdateExpGoldLabelColor(Line.exp);
            UpdateExpGoldLabelColor(Line.gold);
        }
    }

    /// <summary>Shows gold or experience, as far as it has counted up.</summary>
    private void ShowGain(eLabelGroups eLabel, (long Basic, long Bonus) vGain)
    {
        var dShare = m_fCounted >= 1 ? 1 : (double)Ease.CubicOut.At(m_fCounted);
        var lBasic = (long)(vGain.Basic * dShare);
        var lBonus = (long)(vGain.Bonus * dShare);
        if (vGain.Bonus > 0)
            ResetWealthAdded(GetLabels(eLabel), lBasic, lBonus);
        else
            ResetWealth(GetLabels(eLabel), lBasic);
    }

    /// <summary>Lets the item slots flash one after the other.</summary>
    private static void FlashSlots(List<SceneObject> vSlots)
    {
        var fDelay = 0f;
        foreach (var vSlot in vSlots.Select(vOBJ => vOBJ.Get<KQ_ItemCtrl>()).OfType<KQ_ItemCtrl>())
        {
            vSlot.SetWhiteBack(fDelay);
            fDelay += m_fDelayBetweenFlashes;
        }
    }

    /// <summary>Makes a button the default button, in place of another one in the same row.</summary>
    private void SetDefaultButton(Part vPart)
    {
        if (FindObject(vPart).OrNull() is not { Active: true } vOBJ || vOBJ.Get<Button>().OrNull() is not { } vButton)
            return;

        RemoveOtherDefaultButton(vOBJ);
        vButton.Restyle("primary");

        // "Answer" stands for Enter, or for the button of a gamepad that does the same.
        vOBJ.Find<Keycap>().OrNull()?.Sign = "Answer";

        // The keyboard and the gamepad begin at this button.
        if (vOBJ.Get<FocusStart>() is null)
            vOBJ.Add<FocusStart>().Controls.Add(vOBJ);
    }

    /// <summary>
    /// Gives the old default button in the same row the usual style, because there can be only one default button.
    /// </summary>
    private void RemoveOtherDefaultButton(SceneObject vNewDefault)
    {
        foreach (var vOBJ in vNewDefault.Parent?.Children ?? [])
        {
            if (vOBJ == vNewDefault || !vOBJ.Active || vOBJ.Find<Button>() is not { Style: "primary" } vButton)
                continue;

            vButton.Restyle("secondary");
            Hide(vButton.Keycap.OrNull()?.Owner);
        }
    }
}
