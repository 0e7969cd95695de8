namespace Orvane.Game;

// What happens during the fight.
internal sealed partial class RaidMode
{
    public override bool BringsBots => true;

    public override void Open(KQ_GamePanelCtrl vPanel)
    {
        base.Open(vPanel);
        Play.MoveTo();
    }

    /// <summary>Adds the damage that a party member has done to the boss to the damage board.</summary>
    public override void ShowContribution(KQ_UnitBase vAlly, int iDamage)
    {
        vAlly.a_lDAMAGE += iDamage;
        Play.a_vGamePanel.OrNull()?.UpdateDamageUI(vAlly.a_lDAMAGE, vAlly.a_lUnitID);
    }

    public override void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared)
    {
        vWindow.DisableResourceLabel(bActive: false);
        base.ShowEarnings(vWindow, vHero, bCleared);
    }
}
