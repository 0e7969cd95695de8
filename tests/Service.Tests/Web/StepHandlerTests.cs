using Orvane.Engine;
using Orvane.Game;

namespace Orvane.Service.Tests;

public class StepHandlerTests
{
    [Fact]
    public void Every_step_the_service_answers_has_a_handler_that_accepts_its_values() =>
        Assert.Empty(
            from row in StepTable.Rows
            where CallRouter.Answered.Contains(row.Call)
            where
                !Operation
                    .GetOverloads(typeof(KQ_AccountCtrl), row.Handler)
                    .Any(handler => handler.AcceptsCount(3 + row.Bound.Length))
            select row.Step
        );
}
