/*
 * Declares how the town opens and closes a profile, and switches the top menu's duel and
 * add-friend buttons.
 */
namespace Orvane.Game;

// What the town asks of the profile.
public abstract partial class KQ_UserInformationCtrl
{
    public abstract void Begin(
        KQ_GearItem?[]? vGEARs, KQ_ClassType eClass, KQ_CharacterDB vRecord, KQ_CharacterCtrl vCopy, long lBackUpID, Callback? onClose);

    public abstract void End();
}

public partial class KQ_TopMenuCtrl
{
    public void SetUserAction(bool bAction)
    {
        // Set directly, because UserInfoActionButtonEnable ignores DuelPve. Only a call to
        // SetUserAction changes the duel button here.
        m_vUserAction.At((int)KQ_DetailInfoUserActionType.DuelPve).OrNone()?.SetActive(bAction);
        UserInfoActionButtonEnable(bAction, KQ_DetailInfoUserActionType.AddFriend);
    }

    public void UserInfoActionButtonEnable(bool bEnable, KQ_DetailInfoUserActionType eBUTTON)
    {
        if (eBUTTON != KQ_DetailInfoUserActionType.DuelPve)
            m_vUserAction.At((int)eBUTTON).OrNone()?.SetActive(bEnable);
    }
}
