namespace Orvane.Game;

// The soul of the selected set. The player can summon it, which starts a buff. After that, it has to rest.
public partial class KQ_AncientForceUI
{
    private const int AncientSoul = (int)KQ_BuffID.AncientSoul;

    /// <summary>Parent of the button and the countdown.</summary>
    [Needed]
    public SceneObject m_vSoulBuff = null!;

    [Needed]
    public SceneObject m_vSoulBuffButton = null!;

    /// <summary>Light that appears when the soul was summoned.</summary>
    [Needed]
    public SceneObject m_vBuffApplyEffect = null!;

    [Needed]
    public CountdownLabel m_vSoulBuffTime = null!;

    /// <summary>Colours of the countdown, by <see cref="SoulState"/>.</summary>
    public Colour[] m_vBuffTimeLabelColor = [];

    private enum SoulState
    {
        /// <summary>The buff is active.</summary>
        Running,

        /// <summary>The player must wait before they can summon the soul again.</summary>
        Resting,
        Ready,
    }

    /// <summary>Seconds until the buff ends, or until the soul can be summoned again.</summary>
    private static double SoulSeconds
    {
        get
        {
            if (Account.GetCharacterDB()?.a_vBuffCMD is not { } vBuffs)
                return 0;

            return vBuffs.GetBuff(AncientSoul)?.a_fDuration ?? vBuffs.GetBuffDB(AncientSoul)?.GetCool() ?? 0;
        }
    }

    /// <summary>Returns true while the buff is active.</summary>
    public static bool IsSoulBuffTime() => Account.GetCharacterDB()?.a_vBuffCMD.ContainsKey(AncientSoul) == true;

    /// <summary>Called by the button. Opens the popup that summons the soul.</summary>
    public void OnAncientSoulBuff() =>
        AddPopup<KQ_AncientSoulBuffInfoCtrl>(KQ_Constant.m_strAncientSoulBuffInfoUI).OrNull()?.ResetCTRL();

    /// <summary>Called when the soul was summoned. Shows a light.</summary>
    public void OnBuffEffect() => PlayWithInputOff(m_vBuffApplyEffect);

    /// <summary>
    /// Called when the light has faded out. Moves the keyboard focus, because the button that summons the soul is now
    /// hidden.
    /// </summary>
    public void OnBuffApply()
    {
        EquipItem();
        FocusOrder.MoveFocusTo(m_vAncientForceSkillCtrl.m_vSkillInfoButtons.Children[0]);
    }

    /// <summary>Shows the button only for the selected set, and only until its skill is unlocked.</summary>
    private void AncientChangeBuff()
    {
        var vProgress = ShownProgress;
        m_vSoulBuff.SetActive(vProgress.a_bApplying && !vProgress.a_bLiberate);
    }

    /// <summary>
    /// Updates the screen whenever the soul changes its state. The player can summon the soul, which is a buff of the
    /// selected ancient set.
    /// </summary>
    private IEnumerator CheckSoulBuffActive()
    {
        // CheckBuffable shows the button that summons the soul, or a countdown.
        var eShown = GetSoulState();
        CheckBuffable(eShown);
        while (true)
        {
            yield return null;
            var eState = GetSoulState();
            if (eState == eShown)
                continue;

            eShown = eState;
            CheckBuffable(eState);

            // The shown items depend on the soul.
            EquipItem();
        }
    }

    private static SoulState GetSoulState()
    {
        if (IsSoulBuffTime())
            return SoulState.Running;

        return SoulSeconds > 0 ? SoulState.Resting : SoulState.Ready;
    }

    /// <summary>Shows the button if the soul can be summoned, and otherwise a countdown.</summary>
    private void CheckBuffable(SoulState eState)
    {
        m_vSoulBuffButton.SetActive(eState == SoulState.Ready);
        m_vSoulBuffTime.Owner.SetActive(eState != SoulState.Ready);
        if (eState == SoulState.Ready)
            return;

        m_vSoulBuffTime.Owner.Get<Label>()!.Colour = m_vBuffTimeLabelColor[(int)eState];
        m_vSoulBuffTime.Run(static () => SoulSeconds);
    }
}
