namespace Orvane.Game;

// The button with which players start a vote to remove an idle player of their team.
public partial class KQ_FieldPlayerListItemCtrl
{
    /// <summary>Starts a vote about the player of this row.</summary>
    public void OnButtonKick()
    {
        if (m_vCharCtrl.Exists())
            CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_KICKVOTESTART_REQ(UnitID);
    }

    /// <summary>
    /// Shows the kick button beside a team member who has been idle for too long. From then on, the button stays.
    /// </summary>
    internal void CheckKick(KQ_CharacterCtrl vChar)
    {
        var vButton = GetGameObj(ObjectKind.btn_kick).OrNull();
        bool bIsInOwnTeam = Stage.OrNull()?.a_vMainChar.OrNull()?.m_btTEAM == vChar.m_btTEAM;
        if (vButton == null || !bIsInOwnTeam)
            return;

        float fSecondsLeftToAttack = vChar.a_fNOTATTACKTIME;
        if (fSecondsLeftToAttack < 0)
            vButton.SetActive(true);
    }
}
