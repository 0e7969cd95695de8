namespace Orvane.Game;

// What happens during the fight.
internal sealed partial class TerritoryMode
{
    public override bool MarksTeams => false;

    public override bool ShowsOwnPlate => true;

    public override bool BringsBots => true;

    public override bool ReportsRunAtEnd => true;

    public override void Open(KQ_GamePanelCtrl vPanel)
    {
        base.Open(vPanel);
        vPanel.ShowDamageLabel(false);
        vPanel.ShowDamageSlider(false);
        vPanel.ShowPlayerPointLabel(true);
    }

    public override IEnumerator SubmitEarnings(
        KQ_StageData vRow,
        KQ_CharacterDB vHero,
        bool bWon,
        Callback? onFinish
    ) => Account.DoAPI_GUILD_TERRITORY_RESULT(vRow.a_iID, vHero.a_lTerritoryPoint, onFinish);

    public override void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared)
    {
        vWindow.ResetPlayerPoint(
            bCleared,
            vHero.a_lTerritoryPoint,
            vHero.a_lPlunderPoint,
            vHero.a_lBattlePoint,
            Play.a_vMainChar
        );
        vWindow.AddMeterialITEM();
    }
}
