namespace Orvane.Game;

/// <summary>Stats of the hero in a profile. Arrows compare the values with the player's own.</summary>
public class KQ_UserStatInfoCtrl : KQ_SimpleComp
{
    [Needed]
    public KQ_CharacterInfoCtrl m_vSheet = null!;

    public void ResetStatInfoCtrl(KQ_CharacterDB vRecord, string strNickName)
    {
        Enable();
        m_vSheet.m_vName.Text = strNickName;
        m_vSheet.ResetCharacterInfo(vRecord);
        m_vSheet.CompareWithOwn();
    }

    public void Enable() => Owner.SetActive(true);

    public void Close() => Owner.SetActive(false);
}
