using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class UnpaidPlunderRewardScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new() { Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Halcons_owed_from_an_interrupted_plunder_are_mailed_even_after_leaving_the_guild(bool dissolves)
    {
        if (!dissolves)
        {
            scenario.StartInTown("Bo", 30, prepare: (hero, _) =>
                Guilds.JoinOrCreate(hero.Service, hero.Account, "Nightjar")
            );
        }
        var ada = scenario.StartInTown("Ada", 30, prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, "Nightjar")
        );
        scenario.AdvanceTo(18);
        long account = ada.Account.a_lSerialNO;
        scenario.InService(service =>
        {
            PlunderFighters.Register(service, account, Guild.FindByMember(service, account)!.Id);
            service.Db.Execute($"UPDATE plunder_fighter SET owed_type = {KQ_ResourceType.fire_halcon}, owed = 10");
        });

        var own = ada.Account.a_vGuildPersonalInfo.a_iGuildNo;
        ada.Run(ada.Account.DoAPI_GUILD_SAVE_MEMBER(GuildMemberAction.Remove, own, account, 0, 0, null));
        scenario.AdvanceTo(23);
        ada.Wait(1);
        Assert.Equal(
            1,
            scenario.InService(service =>
                service.Db.QueryScalar<int>(
                    $"SELECT count(*) FROM mail WHERE account = {account} AND heading = {"text_key_mail_plunder_spoils"}"
                )
            )
        );
    }
}
