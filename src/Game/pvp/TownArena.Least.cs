namespace Orvane.Game;

// What the town asks of the arena. A class stays abstract until it and its template are built.

/// <summary>The menu of the arena.</summary>
public abstract class KQ_ArenaPrepareSubCtrl : KQ_SimpleComp
{
    public abstract void InitRequestArenaDATA(KQ_CharacterCtrl? vMainChar, Callback? onClose);

    /// <summary>The next start is paid in the tutorial's form, and runs this before its stage loads.</summary>
    public abstract void SetTutorial(Callback? onTutorialEnd);

    public abstract bool IsMatching();

    public abstract void OnClose();

    public abstract IEnumerator ArenaPayment();

    public abstract void ResetMeleeButon(KQ_FreeFightStatusType eStatus);
}

public partial class KQ_UIBaseMMO
{
    /// <summary>The seconds for which a match has been waited; below 0 while none is.</summary>
    protected float m_fArenaMatchWatingTime = -1;
}

// Only the menu leads to these calls, and their replies are read with it.
public partial class KQ_AccountCtrl
{
    public IEnumerator DoAPI_1VS1ARENA_INFO(long lAccountNo, long lCharNo, Callback? onFinish) =>
        LoadBehindWaitPopup(STEP.API_1VS1ARENA_INFO, onFinish, m_strGameDB, lAccountNo, lCharNo);

    public IEnumerator DoAPI_1VS1ARENA_WAITING(long lCharNo, Callback? onFinish) =>
        LoadBehindWaitPopup(STEP.API_1VS1ARENA_WAITING, onFinish, m_strGameDB, lCharNo);
}
