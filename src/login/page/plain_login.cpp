#include "login/page/plain_login.h"

namespace ZoMobile {

using Node = ZoUif::Node;
using NodeType = ZoUif::NodeType;

static Node Text(std::string text, const ZoUif::Area& area) {
    return {.type = NodeType::String,
            .rect = area,
            .style = ZoUif::StyleTextCenter | ZoUif::StyleTextMiddle,
            .fontHeight = 14,
            .text = std::move(text)};
}

static Node Field(std::string id, const ZoUif::Area& area) {
    return {.type = NodeType::Edit, .id = std::move(id), .rect = area, .children = {Text("", area)}};
}

Node PlainLoginLayout() {
    const ZoUif::Area page{0, 0, 1024, 768}, enter{555, 460, 280, 50};
    Node form{.type = NodeType::Base, .id = "Group_Login", .rect = page};
    form.children = {
        Text("Hesap", {555, 250, 280, 24}),
        Field("Edit_ID", {555, 280, 280, 36}),
        Text("Şifre", {555, 340, 280, 24}),
        Field("Edit_PW", {555, 370, 280, 36}),
        {.type = NodeType::Button, .id = "btn_ok", .rect = enter, .children = {Text("Giriş", enter)}}};
    return {.type = NodeType::Base, .rect = page, .children = {std::move(form)}};
}

}  // namespace ZoMobile
