namespace Orvane.Game;

/// <summary>Changes the damage of all units in the stage. The parameter is the damage in percent.</summary>
public class KQ_ActionDamageRate(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) : KQ_ActionBase(vData, vCtrl)
{
    /// <summary>Factor of the damage.</summary>
    public float a_fDamageRate => a_vParam.Length > 0 ? a_vParam[0] / 100f : 1;

    public override bool CanInvoke(KQ_OBJBase? vHost) => base.CanInvoke(vHost) && a_vParam.Length > 0;

    public override void OnCC_ACTION(CC_ACTION vRecord, KQ_OBJBase? vHost, bool bRun)
    {
        base.OnCC_ACTION(vRecord, vHost, bRun);

        // The new damage lasts, so it is also valid for players who enter the room after the action has run.
        var hasRunBefore = !bRun;
        if (hasRunBefore && !a_vActionData.a_bIsLocalAction)
            Stage.OrNull()?.OnACTION_DAMAGE_RATE(this, vHost);
    }
}

/// <summary>Ends the stage with a victory.</summary>
public class KQ_ActionExit(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) : KQ_ActionBase(vData, vCtrl)
{
    /// <summary>Spawn groups of the final cutscene. They are all parameters except the first.</summary>
    public ReadOnlySpan<int> a_vGroups => a_vParam.Length > 1 ? a_vParam[1..] : [];
}

/// <summary>
/// Does something with the units of spawn groups, such as spawning them. The parameters are the type, a value and the
/// IDs of the spawn groups.
/// </summary>
public class KQ_ActionUnit(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) : KQ_ActionBase(vData, vCtrl)
{
    public KQ_ActionUnitType a_eActionUnitType =>
        a_vParam.Length > 0 ? (KQ_ActionUnitType)a_vParam[0] : KQ_ActionUnitType.count;

    /// <summary>Tells when units may spawn. Count if this is no spawn action.</summary>
    public KQ_ActionSpawnType a_eActionSpawnType
    {
        get
        {
            var isSpawn = a_vParam.Length > 1 && a_eActionUnitType == KQ_ActionUnitType.spawn;
            return isSpawn ? (KQ_ActionSpawnType)a_vParam[1] : KQ_ActionSpawnType.count;
        }
    }

    /// <summary>ID of an AI set or skill, or registry ID of a target unit. The type decides which.</summary>
    public int a_iValue => a_vParam.Length > 1 ? a_vParam[1] : 0;

    /// <summary>IDs of the spawn groups.</summary>
    public ReadOnlySpan<int> a_vGroups
    {
        get
        {
            // A removal has no value between its type and its groups.
            var iFirstGroup = a_eActionUnitType == KQ_ActionUnitType.remove ? 1 : 2;
            return a_vParam[Math.Min(a_vParam.Length, iFirstGroup)..];
        }
    }

    public override bool IsOrphaned
    {
        get
        {
            var isSpawnAction = a_eActionUnitType == KQ_ActionUnitType.spawn && a_vGroups.Length > 0;
            return isSpawnAction && ResultCount == 0;
        }
    }

    /// <summary>Number of spawn rows of this action whose units the room has mentioned.</summary>
    protected override int ResultCount =>
        a_eActionUnitType == KQ_ActionUnitType.spawn ? Stage.OrNull()?.CountAppearedSpawns(a_vGroups) ?? 0 : 0;

    /// <summary>Returns true if the action has all of its parameters and can run now.</summary>
    public override bool CanInvoke(KQ_OBJBase? vHost)
    {
        if (!base.CanInvoke(vHost))
            return false;

        // A removal needs no groups. Without them, it removes all units.
        if (a_eActionUnitType == KQ_ActionUnitType.remove)
            return true;

        // All other actions concern the units of some spawn groups.
        var isKnown = a_eActionUnitType is >= 0 and < KQ_ActionUnitType.count;
        if (!isKnown || a_vGroups.Length == 0)
            return false;

        // Units of the type "wiped" only spawn when all earlier units of their groups are dead.
        return a_eActionSpawnType != KQ_ActionSpawnType.wiped || !IsAnyGroupAlive();
    }

    private bool IsAnyGroupAlive()
    {
        foreach (var iGroup in a_vGroups)
        {
            if (Stage!.ExistsAliveUnit(iGroup))
                return true;
        }

        return false;
    }
}

/// <summary>Opens a popup of the screen. The action ends when the player closes the popup.</summary>
public class KQ_ActionUI(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) : KQ_ActionBase(vData, vCtrl)
{
    /// <summary>Index of the popup in the screen's list, or -1.</summary>
    public int a_iUI => a_vParam.Length > 0 ? a_vParam[0] : -1;

    public SceneObject? a_vUI { get; set; }

    public override bool CanInvoke(KQ_OBJBase? vHost) => base.CanInvoke(vHost) && a_vParam.Length > 0;

    /// <summary>
    /// Ends the action when the player has closed the popup, and closes the popup when the action ends.
    /// </summary>
    public override bool UpdateAction(KQ_OBJBase? vHost)
    {
        var isClosed = !a_bPause && !a_vUI.Exists();
        if (isClosed)
            return true;

        var hasEnded = base.UpdateAction(vHost);
        if (hasEnded)
            KQ_UIBase.a_vCurrentUI.OrNull()?.CloseUI(a_vUI);

        return hasEnded;
    }
}

/// <summary>
/// Shows a step of the tutorial in the first stage. The parameters are the step and the group of messages.
/// </summary>
public class KQ_ActionTutorial(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) : KQ_ActionBase(vData, vCtrl)
{
    public KQ_TutorialStageType a_eActionTutorialStageType =>
        a_vParam.Length > 1 ? (KQ_TutorialStageType)a_vParam[0] : KQ_TutorialStageType.count;

    public override bool CanInvoke(KQ_OBJBase? vHost) =>
        base.CanInvoke(vHost) && a_eActionTutorialStageType is >= 0 and < KQ_TutorialStageType.count;
}

/// <summary>Plays cutscenes. The parameters are the type and the spawn groups that contain the cutscenes.</summary>
public class KQ_ActionCutscene(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) : KQ_ActionBase(vData, vCtrl)
{
    public KQ_ActionCutSceneType a_eActionCutSceneType =>
        a_vParam.Length > 0 ? (KQ_ActionCutSceneType)a_vParam[0] : KQ_ActionCutSceneType.count;

    public ReadOnlySpan<int> a_vGroups => a_vParam.Length > 1 ? a_vParam[1..] : [];

    public override bool CanInvoke(KQ_OBJBase? vHost) => base.CanInvoke(vHost) && a_vParam.Length > 0;
}

/// <summary>Plays cutscenes only for this player.</summary>
public class KQ_ActionLocalCutscene(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) : KQ_ActionCutscene(vData, vCtrl);
