namespace Orvane.Game;

// The vote on an ally who stands idle.
public partial class KQ_FieldPlayerListItemCtrl
{
    public void OnButtonKick()
    {
        if (m_vCharCtrl.Exists())
            CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_KICKVOTESTART_REQ(UnitID);
    }

    /// <summary>Once shown the button stays, but it rests while the room would refuse the vote.</summary>
    internal void CheckKick(KQ_CharacterCtrl vChar)
    {
        if (
            Stage.OrNull()?.a_vMainChar.OrNull()?.m_btTEAM != vChar.m_btTEAM
            || GetGameObj(ObjectKind.btn_kick).OrNull() is not { } vButton
        )
        {
            return;
        }

        vButton.SetActive(vButton.Active || vChar.a_fNOTATTACKTIME < 0);
        vButton.Get<Button>().OrNull()?.Usable = vChar.a_fNOTATTACKTIME < 0;
    }
}
