namespace Orvane.Game;

// The main character's death, and its way back.
public partial class KQ_PlayUI
{
    // After so long a hero who falls touches the ground.
    private const float FallSeconds = 1;

    private float m_fFallen;
    private bool m_bFilmsFall;

    // While its price is on the way the countdown stands, or who has paid would be raised for free and lose his streak.
    private Coroutine? m_vPaidRevival;

    private bool HasTouchedGround => m_fFallen >= FallSeconds;

    internal bool MainCharIsDead => m_vMainChar.Exists() && m_vMainChar.IsDie() && m_vMainChar.IsDead();

    /// <summary>
    /// True while the main character is dead; opens what the player needs once he lies, unless a revival is on its way.
    /// </summary>
    public bool CheckMainCharDeath()
    {
        m_fFallen = MainCharIsDead ? m_fFallen + Time.Delta : 0;
        if (!MainCharIsDead)
            return m_bFilmsFall = false;

        // A free fighter's time to rise counts from his question on, so that comes at once.
        if (Mode is FreeFightMode vFight)
            vFight.OnFallen();
        else
            ShowDeath();

        return true;
    }

    /// <summary>
    /// Once for each death the camera goes to him, and as he touches the ground the window opens. A fight that has been
    /// decided has another to show.
    /// </summary>
    internal void ShowDeath()
    {
        if (m_vMainChar!.a_iRevival < m_vMainChar.a_iNextRevival || a_vResultUI.Exists() || IsDecided)
            return;

        if (!m_bFilmsFall)
        {
            m_vCutScene = m_vCutScene.OrNull() ?? a_vGamePanel.OrNull()?.a_vCutsceneCtrl;
            LockMainCharCutscene();
            m_vCutScene.OrNull()?.Execute();
        }

        // In a shared fight his time to rise runs from the fall on, and not only once the window counts it.
        m_bFilmsFall = !HasTouchedGround;
        if (m_bFilmsFall)
            m_vMainChar.a_fRemainRevivalTime -= Time.Delta;
        else
            ResetResultWindow(bNetworkFail: false, bSuccess: false, bPause: false, bDieUI: true);
    }

    /// <summary>Once for each death, also while the room has yet to confirm it.</summary>
    public void ExecRevival(bool bPay)
    {
        if (
            m_vPaidRevival is { IsDone: false }
            || m_vMainChar.OrNull() is not { } vChar
            || vChar.a_iRevival < vChar.a_iNextRevival
        )
        {
            return;
        }

        if (bPay)
            m_vPaidRevival = Start(Account.DoAPI_CHARACTER_REVIVAL(KQ_ResMGR.a_inst.a_iCurrentStageID));
        else
            Revival(false);
    }

    /// <summary>
    /// Who falls with the last enemy stands beside his victory all the same. A room has its own say over his life.
    /// </summary>
    internal void RaiseWinner()
    {
        if (!a_bUseNET)
            m_vMainChar.OrNull()?.Revival(m_vMainChar!.a_iRevival + 1, null);
    }

    public virtual void Revival(bool bIsPay)
    {
        if (Row is not { } vRow || !m_vMainChar.Exists())
            return;

        if (a_bUseNET)
            AskRoomForRevival(m_vMainChar, vRow, bIsPay);
        else
            m_vMainChar.Revival(m_vMainChar.a_iRevival + 1, m_vMainChar);

        if (vRow.a_btRevivalLimitCount != NoRevivalLimit && a_iRevivalLimitCount > 0)
            a_iRevivalLimitCount--;

        ResetSkillButton(Hero, a_bTutorialSTAGE, bRevival: true);
        UnlockMainCharCutscene();
    }

    private void AskRoomForRevival(KQ_CharacterCtrl vChar, KQ_StageData vRow, bool bIsPay)
    {
        var vPlace = Mode.IsPvp ? Mode.FindSpawnPoint(vChar, vRow) : null;
        vChar.OnRevival(
            bIsPay && Mode is not RoundMode,
            vPlace?.a_vPosition ?? vRow.a_vStartPOS,
            vPlace?.a_vRotation ?? vRow.a_vStartROT,
            vChar
        );
        (Mode as FreeFightMode)?.OnRevival(vChar, bIsPay);
    }
}
