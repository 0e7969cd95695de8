namespace Orvane.Game;

// The end of a trial, which the service announces.
public partial class KQ_PlayUI
{
    public override void OnConquestStatus(CS_CONQUESTSTATUS_ACK vRecord)
    {
        base.OnConquestStatus(vRecord);
        bool bTrialsClosed = vRecord.btStatus == (byte)KQ_BattleStatusType.normal;
        if (bTrialsClosed && Mode is TrialMode)
            RemoveUNITs(KQ_RelationType.enemy, iGroupID: 0, bExceptRelationNone: true);
    }

    public void TheEndSubjugate() => Mode.OnFightOver();

    /// <summary>Leaves the room and shows the result window, unless the player has already left the room.</summary>
    internal void FinishTrial()
    {
        if (HasLeftRoom || !m_vMainChar.Exists())
            return;

        // A mercenary stops following the player who has hired them.
        if (m_vMainChar.a_vMercenaryHost.Exists())
            m_vMainChar.ResetMercenaryHOST(vUNIT: null);

        HasLeftRoom = true;
        Start(KQ_ResMGR.a_inst.a_vNetworkCtrl.Close(GROUP_TYPE.GAME_ROOM));

        // ExitMission waits until the last enemies have died, and then opens the result window. Meanwhile, the hero
        // cheers in a cutscene, unless they are dead.
        Start(ExitMission(vAction: null, vHost: null));
        if (!m_vMainChar.IsDie())
            CreateOBJ(KQ_ResMGR.a_inst.Load<SceneObject>(KQ_Constant.m_strDefaultFinishCutscene), m_vRoot3D);
    }
}
