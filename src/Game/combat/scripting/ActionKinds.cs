namespace Orvane.Game;

/// <summary>Sets the stage's damage rate, given in per cent.</summary>
public class KQ_ActionDamageRate(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) : KQ_ActionBase(vData, vCtrl)
{
    public float a_fDamageRate => a_vParam is [var iPercent, ..] ? iPercent / 100f : 1;

    public override bool CanInvoke(KQ_OBJBase? vHost) => base.CanInvoke(vHost) && a_vParam.Length > 0;

    /// <summary>The rate lasts, so it also holds for a client that comes after it was set.</summary>
    public override void OnCC_ACTION(CC_ACTION vRecord, KQ_OBJBase? vHost, bool bRun)
    {
        base.OnCC_ACTION(vRecord, vHost, bRun);
        if (!bRun && !a_vActionData.a_bIsLocalAction)
            Stage.OrNull()?.OnACTION_DAMAGE_RATE(this, vHost);
    }
}

/// <summary>Ends a stage that is won.</summary>
public class KQ_ActionExit(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) : KQ_ActionBase(vData, vCtrl)
{
    /// <summary>The spawn groups that place the closing cutscene.</summary>
    public ReadOnlySpan<int> a_vGroups => a_vParam is [_, .. var vGroups] ? vGroups : [];
}

/// <summary>Does something to the units of spawn groups: what, with which value, and to which groups.</summary>
public class KQ_ActionUnit(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) : KQ_ActionBase(vData, vCtrl)
{
    public KQ_ActionUnitType a_eActionUnitType =>
        a_vParam is [var iType, ..] ? (KQ_ActionUnitType)iType : KQ_ActionUnitType.count;

    public KQ_ActionSpawnType a_eActionSpawnType =>
        a_vParam is [(int)KQ_ActionUnitType.spawn, var iType, ..]
            ? (KQ_ActionSpawnType)iType
            : KQ_ActionSpawnType.count;

    /// <summary>The AI set, the skill's index or the target's id.</summary>
    public int a_iValue => a_vParam is [_, var iValue, ..] ? iValue : 0;

    /// <summary>A removal has no value, so that its groups begin one place earlier.</summary>
    public ReadOnlySpan<int> a_vGroups =>
        a_vParam[Math.Min(a_vParam.Length, a_eActionUnitType == KQ_ActionUnitType.remove ? 1 : 2)..];

    public override bool IsOrphaned =>
        a_eActionUnitType == KQ_ActionUnitType.spawn && a_vGroups.Length > 0 && Traces == 0;

    protected override int Traces =>
        a_eActionUnitType == KQ_ActionUnitType.spawn ? Stage.OrNull()?.CountHeardOf(a_vGroups) ?? 0 : 0;

    public override bool CanInvoke(KQ_OBJBase? vHost) =>
        base.CanInvoke(vHost)
        && a_eActionUnitType switch
        {
            KQ_ActionUnitType.remove => true,
            KQ_ActionUnitType.spawn when a_eActionSpawnType == KQ_ActionSpawnType.wiped => a_vGroups.Length > 0
                && !AnyAlive(),
            >= KQ_ActionUnitType.spawn and < KQ_ActionUnitType.count => a_vGroups.Length > 0,
            _ => false,
        };

    private bool AnyAlive()
    {
        foreach (var iGroup in a_vGroups)
        {
            if (Stage!.ExistsAliveUnit(iGroup))
                return true;
        }

        return false;
    }
}

/// <summary>Opens one of the screen's popups, and ends with it.</summary>
public class KQ_ActionUI(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) : KQ_ActionBase(vData, vCtrl)
{
    public int a_iUI => a_vParam is [var iUI, ..] ? iUI : -1;

    public SceneObject? a_vUI { get; set; }

    public override bool CanInvoke(KQ_OBJBase? vHost) => base.CanInvoke(vHost) && a_vParam.Length > 0;

    public override bool UpdateAction(KQ_OBJBase? vHost)
    {
        if (!a_bPause && !a_vUI.Exists())
            return true;

        if (!base.UpdateAction(vHost))
            return false;

        KQ_UIBase.a_vCurrentUI.OrNull()?.CloseUI(a_vUI);
        return true;
    }
}

/// <summary>A lesson of the first stage: which step, and which group of messages.</summary>
public class KQ_ActionTutorial(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) : KQ_ActionBase(vData, vCtrl)
{
    public KQ_TutorialStageType a_eActionTutorialStageType =>
        a_vParam is [var iStep, _, ..] ? (KQ_TutorialStageType)iStep : KQ_TutorialStageType.count;

    public override bool CanInvoke(KQ_OBJBase? vHost) =>
        base.CanInvoke(vHost) && a_eActionTutorialStageType is >= 0 and < KQ_TutorialStageType.count;
}

/// <summary>Places the cutscenes that spawn groups name.</summary>
public class KQ_ActionCutscene(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) : KQ_ActionBase(vData, vCtrl)
{
    public KQ_ActionCutSceneType a_eActionCutSceneType =>
        a_vParam is [var iType, ..] ? (KQ_ActionCutSceneType)iType : KQ_ActionCutSceneType.count;

    public ReadOnlySpan<int> a_vGroups => a_vParam is [_, .. var vGroups] ? vGroups : [];

    public override bool CanInvoke(KQ_OBJBase? vHost) => base.CanInvoke(vHost) && a_vParam.Length > 0;
}

/// <summary>A cutscene that only this client sees.</summary>
public class KQ_ActionLocalCutscene(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) : KQ_ActionCutscene(vData, vCtrl);
