namespace Orvane.Game;

// Death and revival of the main character.
public partial class KQ_PlayUI
{
    // Seconds from a death until the hero lies on the ground.
    private const float FallSeconds = 1;

    // Seconds since the main character died, or 0 while they live.
    private float m_fSecondsDead;

    // True after the camera has begun to show the death, until the window of the death opens.
    private bool m_bShowsFall;

    // Web call that pays a revival. Its countdown stops meanwhile: otherwise the hero could be revived for nothing just
    // before the payment, and lose the kills in a row that a paid revival keeps.
    private Coroutine? m_vPaidRevival;

    private bool HasTouchedGround => m_fSecondsDead >= FallSeconds;

    /// <summary>True if the main character is dead and the animation of the death has begun.</summary>
    internal bool MainCharIsDead => m_vMainChar.Exists() && m_vMainChar.IsDie() && m_vMainChar.IsDead();

    /// <summary>
    /// Shows the death of the main character, and opens the window for the revival. Call it once a frame. Returns true
    /// while the main character is dead.
    /// </summary>
    public bool CheckMainCharDeath()
    {
        if (!MainCharIsDead)
        {
            m_fSecondsDead = 0;
            m_bShowsFall = false;
            return false;
        }

        m_fSecondsDead += Time.Delta;

        // A free fight asks at once whether to revive the hero, because the countdown only begins with this question.
        if (Mode is FreeFightMode vFight)
            vFight.EnsureRevivalPopup();
        else
            ShowDeath();

        return true;
    }

    /// <summary>
    /// Shows the death of the main character: the camera comes close, and when the hero lies on the ground, the window
    /// for the revival opens. Call it in every frame while the hero is dead. Does nothing if the fight is already
    /// decided, because its result window opens instead.
    /// </summary>
    internal void ShowDeath()
    {
        if (m_vMainChar!.IsRevivalRequested || a_vResultUI.Exists() || IsFightDecided)
            return;

        if (!m_bShowsFall)
        {
            m_bShowsFall = true;
            StartFallCutscene();
        }

        if (HasTouchedGround)
        {
            // The fall does not begin again, because this method does nothing while the window is open.
            m_bShowsFall = false;
            ResetResultWindow(bNetworkFail: false, bSuccess: false, bPause: false, bDieUI: true);
        }
        else
        {
            // Among other players, the time until the revival begins with the death and not with the window.
            m_vMainChar.a_fRemainRevivalTime -= Time.Delta;
        }
    }

    private void StartFallCutscene()
    {
        m_vCutScene = m_vCutScene.OrNull() ?? a_vGamePanel.OrNull()?.a_vCutsceneCtrl;
        LockMainCharCutscene();
        m_vCutScene.OrNull()?.Execute();
    }

    /// <summary>
    /// Revives the main character, or starts the payment for it. Does nothing if a payment or a revival is already on
    /// its way.
    /// </summary>
    public void ExecRevival(bool bPay)
    {
        var isPaying = m_vPaidRevival is { IsDone: false };
        if (isPaying || m_vMainChar.OrNull() is not { IsRevivalRequested: false })
            return;

        if (bPay)
            m_vPaidRevival = Start(Account.DoAPI_CHARACTER_REVIVAL(KQ_ResMGR.a_inst.a_iCurrentStageID));
        else
            Revival(bIsPay: false);
    }

    /// <summary>
    /// Revives the main character. In a room, this only sends the request. Takes one revival from those that the stage
    /// allows.
    /// </summary>
    /// <param name="bIsPay">True if the player has paid for the revival. Only the room has to know.</param>
    public virtual void Revival(bool bIsPay)
    {
        if (StageRow is not { } vRow || !m_vMainChar.Exists())
            return;

        if (a_bUseNET)
            RequestRevival(m_vMainChar, vRow, bIsPay);
        else
            m_vMainChar.Revival(iRevival: m_vMainChar.a_iRevival + 1, vCharCtrl: m_vMainChar);

        var hasLimit = vRow.a_btRevivalLimitCount != NoRevivalLimit;
        if (hasLimit && a_iRevivalLimitCount > 0)
            a_iRevivalLimitCount--;

        // All skills are ready again, except the ancient one.
        ResetSkillButton(Hero, a_bTutorialSTAGE, bRevival: true);

        // While the camera showed the death, the hero's own cutscenes were locked.
        UnlockMainCharCutscene();
    }

    /// <summary>
    /// Asks the room to revive the hero. Without a payment, they return at the place of their team, or at the start of
    /// the stage.
    /// </summary>
    private void RequestRevival(KQ_CharacterCtrl vChar, KQ_StageData vRow, bool bIsPay)
    {
        var bStaysInPlace = bIsPay && Mode is not RoundMode;
        var vTeamPlace = Mode.IsPvp ? Mode.FindSpawnPoint(vChar, vRow) : null;
        vChar.OnRevival(
            bStaysInPlace,
            vTeamPlace?.a_vPosition ?? vRow.a_vStartPOS,
            vTeamPlace?.a_vRotation ?? vRow.a_vStartROT,
            vChar
        );
        (Mode as FreeFightMode)?.OnRevival(vChar, bIsPay);
    }
}
