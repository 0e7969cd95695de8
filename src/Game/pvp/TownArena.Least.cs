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

/// <summary>The champion's statue on the fountain.</summary>
public abstract class KQ_ChampionSculptureCtrl : KQ_Component
{
    public abstract bool a_bSculptureColliderEnable { set; }

    public abstract bool canParseRemain { get; }

    public abstract byte a_btGameDB { get; }

    public abstract long a_lCharNo { get; }

    public abstract KQ_ClassType a_eClassType { get; }

    public abstract void ResetSculpture(KQ_CameraCtrl? vCamera, KQ_TopMenuCtrl? vTopMenu, bool bUse);

    public abstract bool UseChampionCtrl();

    public abstract void ResetChampionSculture(KQ_CharacterCtrl? vChar, KQ_CharacterDB vRecord, float fScale, float fDockingPOS);

    public abstract bool HitTest(Ray vRay);
}

public partial class KQ_UIBaseMMO
{
    /// <summary>The seconds for which a match has been waited; below 0 while none is.</summary>
    protected float m_fArenaMatchWatingTime = -1;
}

// Only the menu and the statue lead to these calls, and their replies are read with them.
public partial class KQ_AccountCtrl
{
    public IEnumerator DoAPI_1VS1ARENA_INFO(long lAccountNo, long lCharNo, Callback? onFinish) =>
        LoadBehindWaitPopup(STEP.API_1VS1ARENA_INFO, onFinish, m_strGameDB, lAccountNo, lCharNo);

    public IEnumerator DoAPI_1VS1ARENA_WAITING(long lCharNo, Callback? onFinish) =>
        LoadBehindWaitPopup(STEP.API_1VS1ARENA_WAITING, onFinish, m_strGameDB, lCharNo);

    public IEnumerator DoAPI_LOAD_ARENA_CHAMPION(SceneObject? vWaitUI, Callback? onFinish)
    {
        yield return LoadStepFromAPI(STEP.API_LOAD_ARENA_CHAMPION, vWaitUI, m_strGameDB);
        ExecDelegate(onFinish);
    }

    public IEnumerator DoAPI_LOAD_ARENA_CHAMPION_INFO(string strGameDB, long lCharNo, SceneObject? vWaitUI, Callback? onFinish)
    {
        yield return LoadStepFromAPI(STEP.API_LOAD_ARENA_CHAMPION_INFO, vWaitUI, strGameDB, lCharNo);
        ExecDelegate(onFinish);
    }
}
