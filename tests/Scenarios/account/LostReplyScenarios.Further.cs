using System.Collections;
using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

// Contains the changes to costumes, skills, the ancient force and the guild, and the calls that pay rewards.
public partial class LostReplyScenarios
{
    private const KQ_SkillGroup Learned = KQ_SkillGroup.Passive_Attack;
    private const string Founded = "Lanterns";

    private static void EquipFurther(Hero hero, Ledger ledger)
    {
        var record = hero.Record;
        foreach (var type in (KQ_ResourceType[])[costume_stone, ancient_change_ticket])
            ledger.Pay(type, 100_000);
        for (int option = 0; option < 2; option++)
            ledger.GrantItem(hero, Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, KQ_ItemGradeType.ancient));
        record.GetBySkillGroups(Learned).First(skill => skill.a_IsLearning).a_IsLearning = false;
        foreach (
            int set in AncientSets
                .GetSetIDs(record, KQ_InfluenceType.Andarasa)
                .Except([record.a_vAncientForce!.a_iSetGroupID])
        )
        {
            AncientForce.Liberate(record, set);
        }
        ledger.GrantItem(hero, AncientKit.CreatePiece(AncientSets.GetPieces(NextSet(record))[0]));
        PlunderFighters.AddPlunderPoints(hero.Service.Db, hero.Account, 100_000);
        var served = MercenaryRecord.Load(hero);
        (served.MeleePoints, served.Score, served.PlayTime) = (100_000, 30_000, 60);
        served.Save();
        MeleeRewards.StoreGrade(hero, 500);
    }

    private static int NextSet(KQ_CharacterDB hero) =>
        AncientSets.GetSetIDs(hero, KQ_InfluenceType.Deva).First(set => set != hero.a_vAncientForce!.a_iSetGroupID);

    /// <summary>Returns the calls that start and finish stages. Territory stages require a guild.</summary>
    private static IEnumerable<(KQ_API Call, Func<IEnumerator> Change)> Runs(KQ_AccountCtrl account, Callback done)
    {
        const int floor = StageIds.TowerFloor,
            territory = StageIds.Territory;
        yield return (kq_stage_start, Explore);
        yield return (kq_stage_result, () =>
            Finish(Explore, account.DoAPI_STAGE_RESULT(false, true, Adventure, 1, 30, 100, 50, false, done))
        );
        yield return (kq_pve_stage_result, () => Finish(Climb, account.DoAPI_PVE_STAGE_RESULT(floor, true, done)));
        yield return (kq_guild_territory_join, Conquer);
        yield return (kq_guild_territory_result, () =>
            Finish(Conquer, account.DoAPI_GUILD_TERRITORY_RESULT(territory, 300, done))
        );

        IEnumerator Explore() => account.DoAPI_STAGE_START(Adventure, true, true, true, 0, 0, 0, 0, false, done);

        IEnumerator Climb() => account.DoAPI_PVE_STAGE_START(floor, KQ_ShopGoodsType.item, 1, false, done);

        IEnumerator Conquer() => account.DoAPI_GUILD_TERRITORY_JOIN(territory, false, 0, 0, 0, 0, 0, done);

        IEnumerator Finish(Func<IEnumerator> start, IEnumerator result)
        {
            yield return start();
            (account.GetCharacterDB()!.m_bEarningsSubmitted, KQ_ResMGR.a_inst.a_iCurrentStageID) = (false, Adventure);
            yield return result;
        }
    }

    private static IEnumerable<(KQ_API Call, Func<IEnumerator> Change)> FurtherChanges(Player player)
    {
        var account = player.Account;
        KQ_CharacterDB Hero() => account.GetCharacterDB()!;
        KQ_CostumeItem Costume() => Hero().a_vCOSTUMEITEMs[^1];
        var stunning = (KQ_CharSkillBase)Hero().GetSKILL((KQ_SkillSLOT)KQ_SkillGroup.Stun)!;

        yield return (kq_skill_equip, () => account.DoAPI_SKILL_EQUIP(stunning, false));
        yield return (kq_skill_equip, () => account.DoAPI_SKILL_EQUIP(Hero().a_dicSKILLs[stunning.a_iID], true));
        yield return (kq_skill_learn, () =>
            account.DoAPI_SKILL_LEARN(
                Hero().GetBySkillGroups(Learned).First(skill => !skill.a_IsLearning),
                KQ_AccountCtrl.PayGold
            )
        );
        yield return (kq_costume_select, () =>
            account.DoAPI_COSTUME_SELECT(0, Costume().a_lGUID, 0, KQ_CostumeItem.SelectStats, null)
        );
        yield return (kq_costume_equip, () =>
            account.DoAPI_COSTUME_EQUIP(0, Costume().a_lGUID, 0, account.a_btSlotIndex, null)
        );
        yield return (kq_costume_grow, () =>
            account.DoAPI_COSTUME_GROW(KQ_CostumeItem.MaxLevel - Costume().a_iUpgrade, Costume().a_lGUID, null)
        );
        yield return (kq_costume_advance, () => account.DoAPI_COSTUME_ADVANCE(Costume().a_lGUID, null));
        int[] former = [];
        yield return (kq_costume_modify, () =>
        {
            former = [.. Costume().GetIDs(KQ_CostumeModifyType.Stat)];
            return account.DoAPI_COSTUME_MODIFY(Costume().a_lGUID, (byte)KQ_CostumeModifyType.Stat, null);
        });
        yield return (kq_costume_modify_rollback, () =>
            account.DoAPI_COSTUME_MODIFY_ROLLBACK(Costume().a_lGUID, (byte)KQ_CostumeModifyType.Stat, former, null)
        );
        yield return (kq_option_trans, () =>
        {
            var swords = Hero().a_vITEMs.Where(item => item.a_eGrade == KQ_ItemGradeType.ancient).ToArray();
            int row = swords[0].a_dicItemOptions.IndexOf(swords[1].a_dicItemOptions.GetAt(0).Key);
            return account.DoAPI_OPTION_TRANS(swords[0].a_lGUID, swords[1].a_lGUID, (byte)Math.Max(0, row), 0);
        });
        yield return (kq_save_passive_ancient, () =>
            account.DoAPI_SAVE_PASSIVE_ANCIENT(
                0,
                AncientSets.GetSetIDs(Hero(), KQ_InfluenceType.Andarasa),
                KQ_InfluenceType.Andarasa,
                null
            )
        );
        yield return (kq_save_char_ancient, () => account.DoAPI_SAVE_CHAR_ANCIENT(NextSet(Hero()), true, null));
        yield return (kq_save_item_ancient, () =>
        {
            int set = Hero().a_vAncientForce!.a_iSetGroupID;
            var piece = Hero().a_vITEMs.OfType<KQ_GearItem>().First(item => AncientSets.CanRegister(Hero(), item, set));
            var part = piece.a_vItemData!.a_eEquipPartID;
            long[] given = new long[(int)KQ_EquipPart.count];
            given[(int)part] = piece.a_lGUID;
            return account.DoAPI_SAVE_ITEM_ANCIENT(set, KQ_AncientForce.EquipPartToAncientPartFlag(part), given, null);
        });
        yield return (kq_use_odin, () => account.DoAPI_USE_ODIN(50, null));
        yield return (kq_plunderpoint_exchange, () => account.DoAPI_PLUNDERPOINT_EXCHANGE(null));
        yield return (kq_guild_create, () =>
            account.DoAPI_CREATE_GUILD(
                KQ_GuildChartDataMgr.Basic(KQ_GuildBasicType.CreatePrice),
                Founded,
                default,
                0,
                0,
                (byte)KQ_GuildRecruitType.invite,
                0
            )
        );
        yield return (kq_guild_save_information, () =>
            account.DoAPI_GUILD_SAVE_INFORMATION(0, (byte)KQ_GuildRecruitType.request, 0, "Welcome")
        );
        foreach (var change in Runs(account, new Callback(player.Town, nameof(KQ_UIBase.ResetLoginErrorUI))))
            yield return change;
        yield return (kq_guild_save_member, () => InGuild(GuildMemberAction.RaiseSkill, 2));
        yield return (kq_guild_save_member, () => InGuild(GuildMemberAction.ResetSkills, 0));
        yield return (kq_guild_save_member, Leave);

        yield return (kq_melee_reward, () =>
            account.DoAPI_MELEE_REWARD(1, KQ_ArenaLeagueType.Bronze, KQ_MeleeGradeType.A, 500)
        );

        // These calls show reward cards over the town.
        yield return (kq_mini_game_clear, () => account.DoAPI_MINI_GAME_CLEAR(1, 30_000, 60, null));
        yield return (kq_melee_point_reward, () =>
            account.DoAPI_MELEE_POINT_REWARD((int)KQ_FormulaData.GetRewardMeleeBoxPoint())
        );

        // The guild's message removes the player from the guild, even if the reply was lost.
        IEnumerator Leave()
        {
            yield return InGuild(GuildMemberAction.Remove, 0);
            while (account.a_vGuild != null)
                yield return null;
        }

        IEnumerator InGuild(GuildMemberAction action, int skill) =>
            account.DoAPI_GUILD_SAVE_MEMBER(
                action,
                account.a_vGuildPersonalInfo.a_iGuildNo,
                account.a_lSerialNO,
                0,
                skill,
                null
            );
    }
}
