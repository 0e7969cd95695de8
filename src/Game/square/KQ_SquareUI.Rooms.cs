namespace Orvane.Game;

// What the sessions tell the town. Invitations and the arena fill in what is empty.
public partial class KQ_SquareUI
{
    /// <summary>The invitations that are on show.</summary>
    public List<SceneObject> a_vInviteMessage { get; } = [];

    /// <summary>The player has arrived in a channel, so that a move to another is worth following.</summary>
    public bool a_bLobbyfirstStarted { get; protected set; }

    public override bool OnSessionLogin(KQ_Session vSession)
    {
        if (!base.OnSessionLogin(vSession))
            return false;

        a_bLobbyfirstStarted = true;
        if (vSession.a_eType == GROUP_TYPE.GAME_ROOM)
            vSession.SendCS_CHARINFO_REQ();

        KQ_FeedbackMGR.a_inst.CheckAlreadyClearUser();
        return true;
    }

    /// <summary>Starts the stage that another player has invited to.</summary>
    public virtual void StartInvitedScene(int iMapID) { }

    /// <summary>Goes to the town's other channel (0), to a raid room (1, 2) or into that stage.</summary>
    public virtual void OnCompleteScene(int iID)
    {
        if (iID < 0 || GetSquareUIObject(KQ_SquareUIGroupType.battlefield_accept_invite).OrNone() is not { } vGate)
            return;

        if (iID >= KQ_NetworkCtrl.FirstStageMap)
            vGate.Get<KQ_StageCtrl>().OrNone()?.LoadStage(iID);
        else if (vGate.Get<KQ_SceneLoader>().OrNone() is { } vLoader)
        {
            if (iID > 0)
                KQ_ResMGR.a_inst.a_iCurrentStageID = iID;

            vLoader.a_strTargetScene = iID > 0 ? "ui_scene_raid" : "ui_castle_town01";
            vLoader.LoadScene();
        }
    }

    public virtual void ArenaMatchingResult(CS_PVP_ACK vMSG) { }
}
