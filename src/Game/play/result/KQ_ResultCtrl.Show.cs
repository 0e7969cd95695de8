using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

// How a success is put on show: the gains count up and the rewards come one by one, until a tap brings it all at once.
public partial class KQ_ResultCtrl
{
    /// <summary>The colour of a gain once it has been counted.</summary>
    public Colour m_vGoldExpLabelFinishColor = Colour.White;

    /// <summary>Names the hero whom a victory has put in view; its parent is its plate.</summary>
    public Label? m_vHeroName;

    private const float m_fFirstRewardDelay = 0.6f;
    private const float m_fStillnessBeforeLegend = 0.35f;

    [TextKey]
    internal static readonly IReadOnlyList<string> m_strGradeKEYs =
    [
        "text_key_ui_result_perfect",
        "text_key_ui_result_good",
        "text_key_ui_result_cleared",
    ];

    // From 0 to 1.
    private float m_fCounted = 1;
    private bool m_bHurried;

    /// <summary>Something of a victory is still to come.</summary>
    public bool IsOnShow =>
        IsGraded
        && Owner.FindAll<Tween>().Exists(static vTween => vTween is { Style: TweenStyle.Once, IsPlaying: true });

    public void FinishShow()
    {
        m_bHurried = true;
        foreach (var vTween in Owner.FindAll<Tween>())
            vTween.Finish();
    }

    public void PlayShowSound(string strName)
    {
        if (!m_bHurried)
            Sounds.Play(strName);
    }

    /// <summary>The hero beside the window gets the light and the sound that a new level has in a fight.</summary>
    public void CelebrateLevel()
    {
        if (m_vNewLevel.OrNull() is { Active: true } && m_vMainChar.OrNull() is { } vHero)
            vHero.InvokeFX(vHero.m_vLevelUpFX);
    }

    public void UpdateExpGoldLabelColor(eLabelGroups eLabel) =>
        GetLabels(eLabel).OrNull()?.Colour = m_vGoldExpLabelFinishColor;

    /// <summary>Gold and experience run up to what they are.</summary>
    internal void CountUp() => m_fCounted = 0;

    /// <summary>
    /// Whoever presses a way out while he is still being shown what he has won sees all of it first, and leaves with
    /// his next press.
    /// </summary>
    private bool EndsShow()
    {
        if (!IsOnShow || m_bHurried || KQ_GameMGR.a_bConsecutivelyFlag || !MisclickGuard.PlayerNeedsReactionTime)
            return false;

        FinishShow();
        return true;
    }

    private void BeginShow()
    {
        SetPartsActive(IsGraded, m_vHeroName.OrNull()?.Owner.Parent);
        ResetFormatKEY(
            m_vHeroName,
            "text_key_ui_result_hero",
            Account.a_strNickName,
            Account.GetCharacterDB()?.a_iLevel ?? 1
        );
    }

    private void UpdateShow()
    {
        if (m_fCounted >= 1)
            return;

        m_fCounted = m_bHurried ? 1 : Math.Min(1, m_fCounted + Time.UnscaledDelta / Theme.Motions["count"].Seconds);
        ShowGain(Line.exp, m_vExp);
        ShowGain(Line.gold, m_vGold);
        if (m_fCounted >= 1)
        {
            UpdateExpGoldLabelColor(Line.exp);
            UpdateExpGoldLabelColor(Line.gold);
        }
    }

    private void ShowGain(eLabelGroups eLabel, (long Basic, long Bonus) vGain)
    {
        var dShare = m_fCounted >= 1 ? 1 : (double)Ease.CubicOut.At(m_fCounted);
        if (vGain.Bonus > 0)
            ResetWealthAdded(GetLabels(eLabel), (long)(vGain.Basic * dShare), (long)(vGain.Bonus * dShare));
        else
            ResetWealth(GetLabels(eLabel), (long)(vGain.Basic * dShare));
    }

    private void RevealSlots(List<SceneObject> vSlots)
    {
        var (vMotion, fDelay) = (Theme.Motions["reveal"], m_fFirstRewardDelay);
        foreach (var vSlot in IsGraded ? vSlots.Select(vOBJ => vOBJ.Get<KQ_ItemCtrl>()).OfType<KQ_ItemCtrl>() : [])
        {
            var bHigh = vSlot.a_vItem?.a_eGrade >= KQ_ItemGradeType.legend;
            fDelay += vMotion.Stagger + (bHigh ? m_fStillnessBeforeLegend : 0);
            var vTween = MotionTween.Of(vMotion);
            (vTween.Delay, vTween.Replays) = (fDelay, false);
            vTween.Finished.Add(new Callback(this, nameof(PlayShowSound), bHigh ? "ui_reward_high" : "ui_reward"));
            vSlot.Owner.Add(vTween);
            vSlot.SetWhiteBack(fDelay);
        }
    }

    /// <summary>Makes a button the only amber one, which Enter takes. What Escape took it still does.</summary>
    private void SetDefaultButton(Part vPart)
    {
        if (ObjectOf(vPart).OrNull() is not { Active: true } vOBJ || vOBJ.Get<Button>().OrNull() is not { } vButton)
            return;

        if (vButton.Shortcut == Key.Escape)
            vOBJ.Add<KeyBinding>().Pressed.Add(new Callback(vButton, nameof(vButton.OnClick)));

        foreach (var vWay in vOBJ.Parent?.Children ?? [])
        {
            if (vWay == vOBJ || !vWay.Active || vWay.Get<Button>() is not { Style: "primary" } vOther)
                continue;

            vOther.Restyle("secondary");
            Hide(vOther.Keycap.OrNull()?.Owner);
        }

        vButton.Restyle("primary");
        vOBJ.Find<Keycap>().OrNull()?.Sign = "Answer";
        if (vPart.Thing is eFailGroups && GetLabels(Line.retry_item).OrNull() is { } vPrice)
            (vPrice.Colour, vPrice.Shadow) = (Theme.Colours["accentInk"], 0);
    }
}
