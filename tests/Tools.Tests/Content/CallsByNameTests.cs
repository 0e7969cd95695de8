/*
 * Passes snippets of code and screen operations to CallsByNameRule, which must demand nothing for
 * a class that is not built yet.
 */
using Orvane.Content;
using Orvane.Game;

namespace Orvane.Tools.Tests;

public sealed class CallsByNameTests
{
    /// <summary>
    /// Both branches of the conditional count, even across a line break, so the first snippet
    /// demands 2 templates.
    /// </summary>
    [Theory]
    [InlineData("AddPopup<KQ_EditBoxCtrl>(b ? KQ_Constant.m_strWaitUI\n : m_strEditBoxPopupUI);", 2)]
    [InlineData("AddPopup<NotYetWritten>(m_strWaitUI);", 0)]
    [InlineData("AddPopup<KQ_EditBoxCtrl>(m_strOfTheCaller);", 0)]
    public void ATemplateIsDemandedOnlyOfAClassThatIsBuilt(string code, int demanded) =>
        Assert.Equal(demanded, CallsByNameRule.TemplatesOpened(code).Count());

    /// <summary>
    /// The first two rows differ only in upper and lower case, so the case of an operation's name
    /// matters.
    /// </summary>
    [Theory]
    [InlineData("KQ_LoginUI", "InitCHART", false)]
    [InlineData("KQ_LoginUI", "InitChart", true)]
    [InlineData("NotYetWritten", "InitChart", false)]
    public void AnOperationIsDemandedOnlyOfAScreenThatIsBuilt(string screen, string name, bool lacks) =>
        Assert.Equal(lacks, CallsByNameRule.IsLacking(new ScreenOperation(screen, name, KQ_AccountCtrl.STEP.API_CHARACTER_SELECT)));
}
