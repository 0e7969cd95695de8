using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;
using Orvane.Game;
using static Orvane.Game.KQ_GuildBasicType;
using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Service.Tests;

/// <summary>
/// The help repeats prices, hours and limits. If a rule has changed, this test names the pages that have to follow.
/// </summary>
public sealed class HelpPageTests : RunningService
{
    private const int FreeFightStage = 10050100;

    [Fact]
    public void Help_pages_name_the_same_numbers_as_the_rules() =>
        InService(() =>
        {
            // The numbers are in the order of the text.
            new HelpPage("arena")
                .Says(PriceInOdin(KQ_ShopTabType.Arena))
                .Says(ArenaStreak.BonusOf(iWinCount: 2))
                .Says(ArenaStreak.Price)
                .Says(ArenaStandings.Thresholds[1])
                .Says(ArenaStandings.Thresholds[2])
                .Says(ArenaStandings.Thresholds[3])
                .Says(ArenaStandings.Thresholds[4])
                .Says(ArenaStandings.Thresholds[5])
                .Says(ArenaStandings.Thresholds[6]);
            new HelpPage("battlefield")
                .Says(Phase("battlefield", "start").Minute)
                .Says(Phase("battlefield", "addition").Minute)
                .Says(Phase("battlefield", "reward").Minute)
                .Says(EndMinute("battlefield", "reward"));
            new HelpPage("daily").Says(Resource(KQ_ResourceType.daily_key).a_iChargeTime / 60);
            new HelpPage("guild").Says(Basic(CreatePrice)).Says(PriceInOdin(KQ_ShopTabType.territory));
            new HelpPage("melee")
                .Says(KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, FreeFightStage)!.a_iLevelREV)
                .Says(Phase("freefight", "start").Minute)
                .Says(EndMinute("freefight", "start"))
                .Says(Phase("freefight", "ready").Minute)
                .Says(KQ_FormulaData.GetRewardMeleeBoxPoint());
            new HelpPage("mercenary").Says(TrainingGrade(2).a_btClearCount).Says(TrainingGrade(3).a_btClearCount);
            new HelpPage("raid")
                .Says(KQ_AccountCtrl.BotRevivalPrice)
                .Says(KQ_FormulaData.GetRealTimeRaidUseLimitLevel());
            new HelpPage("suppression").Says(EndMinute("trial", "start"));
        });

    private static KQ_ResourceData Resource(KQ_ResourceType type) =>
        KQ_GlobalChartMGR.a_inst.GetRows<KQ_ResourceData>(KQ_ChartType.Resource).First(row => row.a_eType == type);

    private static KQ_MiniGameData TrainingGrade(int id) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_MiniGameData>(KQ_ChartType.MiniGame, id)!;

    private TimetableRow Phase(string name, string phase) =>
        Service.Tables.Rows<TimetableRow>().First(row => row.Name == name && row.Phase == phase);

    private int EndMinute(string name, string phase) => Phase(name, phase).Minute + Phase(name, phase).Minutes;

    private int PriceInOdin(KQ_ShopTabType tab) =>
        Catalogue.PriceOf(
            Catalogue.Rows(Service).First(row => row.Tab == tab && row.PriceType == KQ_ShopPriceType.odin)
        );

    /// <summary>A page in all languages.</summary>
    private sealed class HelpPage(string name)
    {
        /// <summary>By file, the numbers after those that were found already.</summary>
        private readonly Dictionary<string, List<double>> numbers = Directory
            .GetFiles(Path.Combine(Repository.Root, "content", "pages"), $"{name}.html", SearchOption.AllDirectories)
            .ToDictionary(file => file, ReadNumbers);

        public HelpPage Says(double number, [CallerArgumentExpression(nameof(number))] string rule = "")
        {
            foreach (var (file, remaining) in numbers)
            {
                int index = remaining.IndexOf(number);
                Assert.True(index >= 0, $"{file} doesn't say {number}, which is {rule}");
                remaining.RemoveRange(0, index + 1);
            }

            return this;
        }

        private static List<double> ReadNumbers(string file) =>
            [
                .. Regex
                    .Matches(File.ReadAllText(file), @"\d[\d,]*")
                    .Select(match =>
                        double.Parse(match.Value, NumberStyles.AllowThousands, CultureInfo.InvariantCulture)
                    ),
            ];
    }
}
